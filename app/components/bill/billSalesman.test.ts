import { expect, test, vi } from "vitest";
import type { GoodsBill } from "@contract/replies/loadedBills";
import type { SysCfg } from "@contract/sysCfg";
import type { Bill } from "../../trait/logic/form";
import type { Named } from "../../trait/logic/global";
import { useBillSalesman } from "./billSalesman";

// Nothing is reloaded here.
vi.mock(import("../../trait/drafts"), async (load) => ({
  ...(await load()),
  keepPart: <T extends object>(_: string, state: T) => state,
}));

const own = { id: 1, name: "own" };
const usual = { id: 2, name: "usual" };

test.each([
  { isCanSalesman: "1", stored: undefined, named: 2 },
  { isCanSalesman: "0", stored: undefined, named: "" },
  { isCanSalesman: "0", stored: own, named: 1 },
])("with salesmen $isCanSalesman, a customer's own comes to a bill that had $stored: $named", (story) => {
  const formData: Bill["formData"] = { salesman: "" };
  const set = (field: string, named?: Named | null) => {
    if (named) formData[field] = named.id;
  };
  const salesman = useBillSalesman(() => ({ formData, set }) as Bill);
  if (story.stored) salesman.load({ class: { salesmaninfo: story.stored } } as GoodsBill);
  salesman.takeFrom({ salesmanInfo: usual });
  salesman.follow({ isCanSalesman: story.isCanSalesman } as SysCfg); // it may come last
  expect(salesman.record()).toEqual({ salesman: story.named });
});
