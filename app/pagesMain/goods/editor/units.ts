import { isGiven, type Numeric } from "@contract/decimal";
import { spot } from "@contract/items";
import type { SpotValues, Draft, DraftUnit } from "./draft";
import { followRatio } from "./prices";

type Id = string | number;

/** One of the three places for a further unit, while they are set up. */
export interface UnitSlot {
  isOpen: boolean;
  id: Id;
  name: string;
  nums: Numeric;
  /** The slot whose prices and barcodes go along. */
  from?: number;
}
interface UnitSetup {
  isOn: boolean;
  base: { id: Id; name: string };
  slots: UnitSlot[];
}

export const closedSlot = (): UnitSlot => ({ isOpen: false, id: "", name: "", nums: "" });

/** Units move up into free places. */
export function setupOf({ openMultiUnit, units, form, shown }: Draft): UnitSetup {
  const slots = units.map(({ slot, id, name, nums }) => ({ isOpen: true, id, name, nums, from: slot }));
  return {
    isOn: openMultiUnit,
    base: { id: form.unit ?? "", name: shown.unit ?? "" },
    slots: [0, 1, 2].map((at) => slots[at] ?? closedSlot()),
  };
}

const isSame = (a: Id, b: Id) => String(a) === String(b);

export function unitFault({ base, slots }: UnitSetup): string | undefined {
  if (!isGiven(base.id)) return "请选择基本单位";
  for (const [at, { isOpen, id, nums }] of slots.entries()) {
    const name = `副单位${at + 1}`;
    if (!isOpen) continue;
    if (!isGiven(id)) return `请选择${name}`;
    if (!isGiven(nums)) return `请输入${name}与基本单位换算倍数`;
    if (isSame(id, base.id)) return `${name}与基本单位不可相同`;
    const same = slots.slice(0, at).findIndex((other) => other.isOpen && isSame(other.id, id));
    if (same >= 0) return `${name}与副单位${same + 1}不可相同`;
  }
  return undefined;
}

/** Prices and barcodes go with their unit, whatever slot it comes to. */
export function takeUnits(draft: Draft, { isOn, base, slots }: UnitSetup) {
  const before = new Map(draft.units.map(({ slot, nums }) => [slot, nums]));
  const units: DraftUnit[] = [];
  const cells: Record<string, SpotValues> = {};
  const carry = (from: number, to: number) => {
    for (const item of ["", ...draft.items.map(({ id }) => id)]) {
      const cell = draft.cells[spot(from, item)];
      if (cell) cells[spot(to, item)] = cell;
    }
  };
  carry(0, 0);
  for (const [at, { isOpen, id, name, nums, from }] of slots.entries()) {
    if (!isOpen) continue;
    units.push({ slot: at + 1, id, name, nums });
    if (from) carry(from, at + 1);
  }
  draft.form.unit = base.id;
  draft.shown.unit = base.name;
  Object.assign(draft, { openMultiUnit: isOn, units, cells });
  for (const unit of units) {
    const { from } = slots[unit.slot - 1]!;
    if (from) followRatio(draft, unit, before.get(from));
  }
}
