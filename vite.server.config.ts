import { defineConfig } from "vite";

export default defineConfig({
  publicDir: false,
  // Written in place: a running `node --watch` must never find the file gone.
  build: { ssr: "server/main.ts", outDir: "dist/server", target: "node20", emptyOutDir: false },
});
