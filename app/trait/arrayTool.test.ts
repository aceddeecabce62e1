/*
 * Checks the list helpers that find a record by a field: what they return, what they leave alone,
 * and whether records are shared or copied. Most results are compared through the joined names.
 */
import { expect, test } from "vitest";
import {
  _addItemByField,
  _cpItemByField,
  _rmItemByField,
  _rplDataByField,
  _rplDataByIndex,
  _rplItemByField,
} from "./arrayTool";

interface Row {
  id?: number | string;
  n: string;
}
/**
 * Both 5 and "5" match either form, so these rows show that only the first match counts.
 */
const rows = (): Row[] => [{ n: "no id" }, { id: 5, n: "a" }, { id: "5", n: "b" }];
const names = (list: Row[]) => list.map(({ n }) => n).join();

test("only the first match is touched, by value, and the given list keeps its order and length", () => {
  const list = rows();
  const added = { id: 9, n: "new" };
  expect(names(_rplItemByField(list, "id", "5", added))).toBe("no id,new,b");
  expect(names(_rmItemByField(list, "id", "5"))).toBe("no id,b");
  expect(names(_addItemByField(list, "id", "5", added))).toBe("no id,a,new,b");
  expect(names(_cpItemByField(list, "id", "5", { n: "copy" }))).toBe("no id,a,copy,b");
  // Compared with fresh rows, as a helper that spliced the given list would show here.
  expect(list).toEqual(rows());
});

test("what matches nothing changes nothing; a row without the key matches no missing value", () => {
  expect(_rmItemByField(rows(), "id", 7)).toEqual(rows());
  // The first row has no id at all; reading it would give undefined and match, if the key's
  // presence were not asked for first.
  expect(_rmItemByField(rows(), "id", undefined)).toEqual(rows());
  expect(_rmItemByField<Row>(undefined, "id", 7)).toEqual([]);
});

test("merged changes reach whoever holds the record, a copy is a record of its own", () => {
  const list = rows();
  const merged = _rplDataByField(list, "id", 5, { n: "changed" });
  expect(merged).not.toBe(list);
  // The list is new but the record is the same object, which is why the old list shows the change
  // too.
  expect(merged[1]).toBe(list[1]);
  expect(names(list)).toBe("no id,changed,b");
  _rplDataByIndex(list, 2, { n: "third" });
  expect(names(list)).toBe("no id,changed,third");
  expect(_cpItemByField(list, "id", 5)[2]).not.toBe(list[1]);
});
