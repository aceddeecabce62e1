import type { Db } from "../db/database";

interface Movement {
  bill: number;
  module: string;
  /** The sale that a return was made from. */
  source: number | null;
  moved: number;
}

/** A return that brought back what its sale no longer had out, or never had. */
interface Stray {
  bill: number;
  sale: number;
}

/** Follows a serial number through the books: which sales still have it out, and which returns took it for another. */
export function followPiece(db: Db, goods: number, code: string) {
  // A transfer leaves it in the house.
  const movements = db.all<Movement>(
    `SELECT book.bill, module, source, sum(moved) AS moved FROM book_serial book LEFT JOIN bill ON bill.id = book.bill
     WHERE goods = ? AND code = ? GROUP BY book.bill HAVING sum(moved) <> 0 ORDER BY bill.place`,
    goods,
    code,
  );
  const sales: number[] = [];
  const strays: Stray[] = [];
  let here = 0;
  for (const { bill, module, source, moved } of movements) {
    const sale = module === "reSale" ? source : null;
    // Below 0, a sale was changed later and took a piece that came after it: that is no customer's return.
    const isSoldBefore = here < 0;
    here += moved;
    if (module === "sale") sales.push(bill);
    else if (moved < 0) continue;
    else if (sale && sales.includes(sale)) sales.splice(sales.lastIndexOf(sale), 1);
    else {
      // Whoever brought or found it: the last customer has it no more.
      if (!isSoldBefore) sales.pop();
      if (sale) strays.push({ bill, sale });
    }
  }
  return { sales, strays };
}
