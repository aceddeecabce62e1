// DATA_DIR=… node scripts/fill.mjs customers|goods|bills [number] tries the application with many of them.
// `bills` adds 100,000 goods and that many goods lines, a year of sales.
import { existsSync } from "node:fs";
import { join, resolve } from "node:path";
import { createServer } from "vite";

/**
 * Module path, name of the function it exports, and the count used when none is given: `bills`
 * alone adds 1,000,000.
 */
const fillers = {
  customers: ["/bench/customers.ts", "addCustomers", 100_000],
  goods: ["/bench/goods.ts", "addGoods", 100_000],
  bills: ["/bench/bills.ts", "addYear", 1_000_000],
};
const [what = "", number] = process.argv.slice(2);
const data = join(resolve(process.env.DATA_DIR || "data"), "data.sqlite");
// Without an argument `what` is "" and ends here, as do inherited names like `toString`, which a
// plain lookup would find.
if (!Object.hasOwn(fillers, what)) end(`Name one of ${Object.keys(fillers).join(", ")}.`);
if (!existsSync(data)) end(`There is no ${data} yet: the first start of the server makes it.`);
const [file, name, usual] = fillers[what];

function end(why) {
  console.error(why);
  process.exit(1);
}

const vite = await createServer({
  configFile: false,
  logLevel: "error",
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, ws: false, watch: null },
});
// Vite keeps running until closed, so a filler that throws must still pass through `finally`.
try {
  const { Db } = await vite.ssrLoadModule("/server/db/database.ts");
  const { [name]: add } = await vite.ssrLoadModule(file);
  const db = new Db(data);
  // The argument is still text here, so "0" counts as given and asks for none.
  add(db, Number(number || usual));
  db.close();
} finally {
  await vite.close();
}
