// DATA_DIR=… node scripts/customers.mjs [number] adds customers, to try the application with many of them.
import { join, resolve } from "node:path";
import { createServer } from "vite";

const vite = await createServer({
  configFile: false,
  logLevel: "error",
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, ws: false, watch: null },
});
try {
  const { Db } = await vite.ssrLoadModule("/server/db/database.ts");
  const { addCustomers } = await vite.ssrLoadModule("/bench/customers.ts");
  const db = new Db(join(resolve(process.env.DATA_DIR || "data"), "data.sqlite"));
  addCustomers(db, Number(process.argv[2] || 100_000));
  db.close();
} finally {
  await vite.close();
}
