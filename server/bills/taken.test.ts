import { expect, test } from "vitest";
import { divide } from "./goodsMoves";
import { divideTaken } from "./taken";

const line = (base: string, more: object = {}) => ({ goods: 1, attr: "", nums: base, base, serial: "", ...more });
const taken = (base: string, more: object = {}) => ({ goods: 1, attr: "", base, ...more });

test.each([
  ["nothing taken", [line("3")], [], ["0"], [""]],
  ["a part", [line("3")], [taken("2")], ["2"], [""]],
  ["two lines of one goods in order", [line("3"), line("4")], [taken("5")], ["3", "2"], ["", ""]],
  ["in base units", [line("24", { nums: "2" })], [taken("6")], ["6"], [""]],
  [
    "each item for itself",
    [line("3", { attr: "r" }), line("3", { attr: "b" })],
    [taken("2", { attr: "b" })],
    ["0", "2"],
    ["", ""],
  ],
  ["goods added by hand", [line("3")], [taken("9", { goods: 2 })], ["0"], [""]],
  ["more than there was", [line("3")], [taken("9")], ["3"], [""]],
  ["given back on the sale itself", [line("3"), line("-1")], [], ["1", "0"], ["", ""]],
  [
    "serial numbers tell their line",
    [line("2", { serial: "A,B" }), line("2", { serial: "C,D" })],
    [taken("1", { codes: ["D"] })],
    ["0", "1"],
    ["A,B", "C"],
  ],
  ["a piece whose number was not named", [line("2", { serial: "A,B" })], [taken("1")], ["1"], [""]],
])("what is left to return: %s", (_, lines, before, done, serials) => {
  const rows = divideTaken(lines, before);
  expect(rows.map((row) => row.done)).toEqual(done);
  expect(rows.map((row) => row.serial)).toEqual(serials);
});

const part = (batch: string, amount: string) => ({ batch, product_time: "", amount });

test.each([
  ["fits into the first", "2", "", [part("", "3"), part("B1", "4")], [part("", "2")]],
  ["goes over several", "5", "", [part("", "3"), part("B1", "4")], [part("", "3"), part("B1", "2")]],
  ["beyond all keeps the line's own", "9", "B1", [part("B1", "4")], [part("B1", "9")]],
  ["no batch known", "2", "B7", [], [part("B7", "2")]],
])("the batches of a line: %s", (_, base, batch, among, parts) => {
  expect(divide({ base, batch, product_time: "" }, among)).toEqual(parts);
});
