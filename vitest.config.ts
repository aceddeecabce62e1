import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "bench",
          include: ["bench/*.bench.ts"],
          globalSetup: "test/unpackBrowser.ts",
          fileParallelism: false,
          testTimeout: 600_000,
          hookTimeout: 600_000,
        },
      },
      {
        extends: "./vite.config.ts",
        test: {
          name: "rules",
          environment: "node",
          include: ["{app,contract,server}/**/*.test.ts"],
          exclude: ["**/*.dom.test.ts"],
        },
      },
      {
        extends: "./vite.config.ts",
        test: {
          name: "parts",
          environment: "jsdom",
          include: ["app/**/*.dom.test.ts"],
          server: { deps: { inline: ["vant"] } },
        },
      },
      {
        extends: "./vite.config.ts",
        test: {
          name: "browser",
          environment: "node",
          include: ["test/**/*.test.ts"],
          globalSetup: "test/unpackBrowser.ts",
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 10_000 } },
          // A browser on a busy machine may miss a moment; what is really broken fails again.
          retry: process.env.CI ? 1 : 0,
        },
      },
    ],
  },
});
