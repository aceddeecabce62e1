import { fileURLToPath } from "node:url";
import { createServer } from "vite";

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Serves one of the small applications beside the tests, with the sources as they are. `proxy`: paths → server. */
export async function serveParts(folder: "parts-app" | "scan-app" | "stack-app", proxy: Record<string, string> = {}) {
  const vite = await createServer({
    root: at(folder),
    configFile: at("../vite.config.ts"),
    publicDir: at("../app/public"),
    cacheDir: `node_modules/.vite-${folder}`,
    server: { port: 0, host: "127.0.0.1", proxy },
    logLevel: "error",
  });
  await vite.listen();
  return { address: vite.resolvedUrls!.local[0]!, close: () => vite.close() };
}
export type Pages = Awaited<ReturnType<typeof serveParts>>;
