// DATA_DIR=… node scripts/fill.mjs customers|goods|bills [number] tries the application with many of them.
// `bills` adds 100,000 goods and that many goods lines, a year of sales.
import { join, resolve } from "node:path";
import { createServer } from "vite";

const fillers = {
  customers: ["/bench/customers.ts", "addCustomers", 100_000],
  goods: ["/bench/goods.ts", "addGoods", 100_000],
  bills: ["/bench/bills.ts", "addYear", 1_000_000],
};
const [what = "", number] = process.argv.slice(2);
if (!Object.hasOwn(fillers, what)) throw new Error(`Name one of ${Object.keys(fillers).join(", ")}.`);
const [file, name, usual] = fillers[what];

const vite = await createServer({
  configFile: false,
  logLevel: "error",
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, ws: false, watch: null },
});
try {
  const { Db } = await vite.ssrLoadModule("/server/db/database.ts");
  const { [name]: add } = await vite.ssrLoadModule(file);
  const db = new Db(join(resolve(process.env.DATA_DIR || "data"), "data.sqlite"));
  add(db, Number(number || usual));
  db.close();
} finally {
  await vite.close();
}
