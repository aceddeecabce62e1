/*
 * Builds the browser application into dist/app and, in development, passes API, file and config.js
 * requests on to a running server. Vitest projects extend these settings, so aliases and plugins
 * reach their tests too.
 */
import { fileURLToPath } from "node:url";
import vue from "@vitejs/plugin-vue";
import { defineConfig } from "vite";
import { firstLoad } from "./scripts/firstLoad.ts";
import { offline } from "./scripts/offline.ts";

/**
 * Only the development proxy reads this; an empty SERVER is kept, since ?? replaces just null and
 * undefined.
 */
const server = process.env.SERVER ?? "http://127.0.0.1:8080";

export default defineConfig({
  plugins: [vue(), firstLoad, offline],
  publicDir: "app/public",
  resolve: {
    alias: {
      "@": fileURLToPath(new URL("./app", import.meta.url)),
      "@contract": fileURLToPath(new URL("./contract", import.meta.url)),
    },
  },
  server: { proxy: { "/api": { target: server, ws: true }, "/files": server, "/config.js": server } },
  build: {
    target: "es2022",
    outDir: "dist/app",
    rolldownOptions: {
      output: {
        // V8 compiles all functions of a file eagerly when this comment leads it. Added after
        // minification, which would strip it; the chunk "index" goes without.
        postBanner: ({ name }) => (name === "index" ? "" : "//# allFunctionsCalledOnLoad"),
        codeSplitting: {
          // What starts the application, what the login needs beside it, what all other screens share, then one
          // chunk a package of screens.
          groups: [
            { name: "first", tags: ["$initial"], priority: 3 },
            { name: "login", test: /app[\\/]pagesBase[\\/]login[\\/]/, priority: 2 },
            {
              name: "parts",
              test: /app[\\/](components|trait|platform)[\\/]|contract[\\/]/,
              minShareCount: 2,
              priority: 1,
            },
            { name: (id: string) => /[\\/]app[\\/](pages[A-Za-z]*)[\\/]/.exec(id)?.[1] ?? null },
          ],
        },
      },
    },
  },
});
