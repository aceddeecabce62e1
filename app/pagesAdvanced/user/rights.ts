import type { RightGroup, RightState } from "@contract/replies/company";

type RightItem = RightGroup["list"][number];

const entryOf = (root: RightState[], code: string) => root.find(({ name }) => name === code);

export const hasRight = (root: RightState[], code: string) => String(entryOf(root, code)?.info) === "1";

function give(root: RightState[], code: string, on: boolean) {
  const entry = entryOf(root, code);
  if (entry) entry.info = on ? "1" : "0";
}

export const toggleRight = (root: RightState[], code: string) => give(root, code, !hasRight(root, code));

/** What is not offered follows the others, but has no say in whether all are given. */
function toggleItems(root: RightState[], items: RightItem[]) {
  const isFull = items.every(({ val, isHas }) => isHas !== "1" || hasRight(root, val));
  for (const { val } of items) give(root, val, !isFull);
}

export const toggleGroup = (root: RightState[], group: RightGroup) => toggleItems(root, group.list);

/** Changing prices is given on its own only. */
export const toggleAllRights = (root: RightState[], groups: RightGroup[]) =>
  toggleItems(
    root,
    groups.flatMap(({ list }) => list).filter(({ val }) => val !== "price_edit"),
  );
