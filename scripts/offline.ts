import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import type { Plugin } from "vite";

const worker = new URL("serviceWorker.js", import.meta.url);
/** Beside what the build makes: what any screen may show before its data is there. */
const pictures = ["/static/images/logo.png", "/static/images/defaultImage.png"];

/** Writes the service worker, which must know every file of its version. */
export const offline: Plugin = {
  name: "offline",
  apply: "build",
  generateBundle: {
    order: "post",
    handler(_, bundle) {
      const made = Object.keys(bundle).filter((name) => name.startsWith("assets/"));
      const files = [...made.map((name) => `/${name}`).sort(), ...pictures];
      const version = createHash("sha256").update(files.join()).digest("hex").slice(0, 12);
      const source = readFileSync(worker, "utf8").replace(
        "/* global KEPT */",
        `const KEPT = ${JSON.stringify({ version, files })};`,
      );
      this.emitFile({ type: "asset", fileName: "sw.js", source });
    },
  },
};
