/*
 * Checks what a count by serial numbers leaves in the books, also when goods move between reading
 * the line and saving the count. Most cases are rows of `stories`, which `play` acts out up to the
 * moment of saving. One test saves a count and deletes it again; another adds a second count and
 * deletes the first before it. Three further tests cover numbers without a time of their own,
 * items with and without numbers, and batches. After every test the books are checked as a whole.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Ask } from "../../test/client";
import { checkBooks, pictureOf } from "../../test/invariants";
import { startServer } from "../../test/server";
import { openShelf, type Pieces, type Shelf } from "../../test/shelf";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  saveSettings(server.db, { enable_batch: "1", enable_serial: "1", auto_auditing: "1", not_zero_sale: "0" });
  owner = await server.login();
});
afterEach(() => checkBooks(server.db, owner));
afterAll(() => server?.close());

/**
 * An event is a function that gets its shelf later, because the table of stories is built while
 * the module loads, before `beforeAll` has started the server.
 */
type Event = (shelf: Shelf) => Promise<{ state: string }>;
function bought(pieces: Pieces): Event {
  return (shelf) => shelf.buy(pieces);
}
function sold(pieces: Pieces): Event {
  return (shelf) => shelf.sell(pieces);
}
function cameBack(pieces: Pieces): Event {
  return (shelf) => shelf.takeBack(pieces);
}
function counted(found: string): Event {
  return (shelf) => shelf.count(found);
}
function opening(pieces: number): Event {
  return (shelf) => shelf.openWith(pieces);
}
const boughtAgain: Event = (shelf) => shelf.buyTheSameAgain();
const countUndone: Event = (shelf) => shelf.undoLastCount();

/** Each letter is a serial number, a figure stands for pieces without one; a list that nobody touched found nothing. */
type Story = [
  what: string,
  before: Event[],
  found: string | undefined,
  meanwhile: Event[],
  left: string,
  pieces: number,
];
/**
 * `left` and `pieces` can differ in both directions. With ABC and 2 more on the books, finding ABC
 * writes off the 2; if one was sold by barcode meanwhile, 2 pieces remain under three numbers, as
 * nobody said which was sold. In the other direction, finding AB while CD and 3 more are bought
 * leaves four numbers and 4 + 3 = 7 pieces.
 */
const stories: Story[] = [
  ["all numbers are there", [bought("ABC")], "ABC", [], "ABC", 3],
  ["one is missing", [bought("ABC")], "AC", [], "AC", 2],
  ["one is there that nobody had entered", [bought("ABC")], "ABCD", [], "ABCD", 4],
  ["none is there", [bought("ABC")], "", [], "", 0],
  ["nobody touched the list", [bought("AB"), bought(3)], undefined, [], "AB", 5],

  ["the missing one was sold by barcode", [bought("ABCDEFG"), sold(1)], "ABCDEF", [], "ABCDEF", 6],
  ["all were sold by barcode", [bought("ABCDEFG"), sold(7)], "", [], "", 0],
  ["one was sold by number, one by barcode", [bought("ABCD"), sold("A"), sold(1)], "CD", [], "CD", 2],
  ["pieces without a number got theirs", [bought(3), bought("AB")], "ABCDE", [], "ABCDE", 5],
  ["pieces without a number are gone", [bought(3), bought("AB")], "AB", [], "AB", 2],
  ["nothing is left of either", [bought(3), bought("AB")], "", [], "", 0],
  ["some lay there when the company began", [opening(4), bought("AB")], "ABC", [], "ABC", 3],
  ["a purchase was copied, without its numbers", [bought("AB"), boughtAgain], "ABCD", [], "ABCD", 4],

  ["a counted one is sold by number", [bought("ABC"), bought(2)], "ABC", [sold("A")], "BC", 2],
  ["one is sold before it could be counted", [bought("ABC"), bought(2)], "BC", [sold("A")], "BC", 2],
  ["one is sold by barcode meanwhile", [bought("ABC"), bought(2)], "ABC", [sold(1)], "ABC", 2],
  ["more is bought meanwhile", [bought("AB"), bought(2)], "AB", [bought("CD"), bought(3)], "ABCD", 7],
  ["a sold one comes back meanwhile", [bought("ABC"), bought(2), sold("A")], "BC", [cameBack("A")], "ABC", 3],
  ["the opening stock is entered meanwhile", [bought("AB"), bought(1)], "AB", [opening(4)], "AB", 6],

  ["somebody else counts the same", [bought("ABC"), bought(2)], "AB", [counted("AB")], "AB", 2],
  ["one is sold by barcode, then others count", [bought("AB")], "AB", [sold(1), counted("B")], "AB", 1],
  ["a count is made and undone", [bought("ABC"), bought(2)], "ABC", [counted("A"), countUndone], "ABC", 3],
  ["an earlier count is undone", [bought("ABC"), bought(2), counted("AB")], "AB", [countUndone], "AB", 2],
];

/** The books as they are when the count is saved, and what its user holds in the hand. */
async function play(before: Event[], meanwhile: Event[]) {
  const shelf = openShelf(server.db, owner);
  const done = { state: "success" };
  for (const event of before) expect(await event(shelf)).toMatchObject(done);
  // The reading must come between the two lists of events: it fixes the moment the count speaks
  // of, and whatever follows has to survive the saving.
  const reading = await shelf.read();
  for (const event of meanwhile) expect(await event(shelf)).toMatchObject(done);
  // The picture is taken after the later events, since deleting the count must bring back the
  // books including those.
  return { shelf, reading, books: await pictureOf(server.db, owner) };
}

test.each(stories)("what was counted lies there: %s", async (_, before, found, meanwhile, numbers, pieces) => {
  const { shelf, reading, books } = await play(before, meanwhile);
  const count = await shelf.save(reading, found);
  expect(count.reply).toMatchObject({ state: "success" });
  expect(await shelf.holds()).toEqual({ numbers, pieces });
  // Once something has happened after the reading, the line shows an older state than the one
  // expected at the end, so the comparison holds only without such events.
  if (!meanwhile.length) expect(count.shown, "what the line had shown").toBe(pieces);
  await shelf.undo(count.id);
  expect(await pictureOf(server.db, owner), "once the count is deleted").toEqual(books);
});

test.each(stories)("a later count outlives it: %s", async (_, before, found, meanwhile, numbers, pieces) => {
  const { shelf, reading, books } = await play(before, meanwhile);
  const first = await shelf.save(reading, found);
  // By now it is known which of them was sold by barcode.
  const left = numbers.slice(0, pieces);
  const second = await shelf.save(await shelf.read(), left);
  // The second count starts from a fresh reading and names every piece, so unnumbered ones go:
  // where 7 pieces with ABCD were left, 4 remain.
  const held = { numbers: left, pieces: left.length };
  expect(await shelf.holds()).toEqual(held);
  // Deleting the first count must not bring back what it wrote off, because the second has seen
  // the same shelf and takes over its corrections. Only when the second goes too do the old books
  // return.
  await shelf.undo(first.id);
  expect(await shelf.holds(), "without the first").toEqual(held);
  await shelf.undo(second.id);
  expect(await pictureOf(server.db, owner), "without both").toEqual(books);
});

test("numbers that were scanned one by one are as old as their line", async () => {
  const shelf = openShelf(server.db, owner);
  await shelf.buy("ABC");
  await shelf.buy(2);
  const { line, numbers } = await shelf.read();
  await shelf.sell(1);
  // Just the line and its numbers are handed over, without the rest of the reading. The sale still
  // has to count as later than the reading: 3 found less 1 sold makes 2 pieces, not 3.
  await shelf.save({ line, numbers }, "ABC");
  expect(await shelf.holds()).toEqual({ numbers: "ABC", pieces: 2 });
});

test("only those items are counted by numbers that have some", async () => {
  const shelf = openShelf(server.db, owner);
  const red = "31";
  const blue = "32";
  for (const item of [red, blue]) server.db.insert("goods_item", { goods: shelf.goods, item, name: item, place: 0 });
  await shelf.buy("AB", { attr: red });
  await shelf.buy(3, { attr: red });
  await shelf.buy(5, { attr: blue });
  // Both items are read before either is saved, so saving the red count must not disturb the blue
  // one. Red has AB and 3 more, and finding ABC brings its 5 pieces to 3; blue never had a number,
  // so it is counted by a plain figure, 4 instead of 5.
  const readings = { red: await shelf.read(red), blue: await shelf.read(blue) };
  expect(readings).toMatchObject({ red: { line: { isSerial: 1 } }, blue: { line: { isSerial: 0 } } });
  await shelf.save(readings.red, "ABC");
  await shelf.save(readings.blue, 4);
  expect(await shelf.holds(red)).toEqual({ numbers: "ABC", pieces: 3 });
  expect(await shelf.holds(blue)).toEqual({ numbers: "", pieces: 4 });
});

test("pieces without a number are corrected in the batch where they lie, or are missing", async () => {
  const shelf = openShelf(server.db, owner);
  const batches = () =>
    server.db.all("SELECT batch, amount FROM stock WHERE goods = ? AND amount <> 0 ORDER BY batch", shelf.goods);
  await shelf.buy("AB", { batch: "1" });
  await shelf.buy("CD", { batch: "2" });
  await shelf.buy(3, { batch: "3" });
  await shelf.sell(1, { batch: "2" });
  // Before the count the batches hold 2, 1 and 3 pieces. D, which is not found, accounts for the
  // one sold by barcode from batch 2, so nothing more is taken there; the 3 without a number leave
  // batch 3, which drops out of the result.
  await shelf.save(await shelf.read(), "ABC");
  expect(batches()).toEqual([
    { batch: "1", amount: "2" },
    { batch: "2", amount: "1" },
  ]);
});
