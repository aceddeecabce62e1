import { defineConfig } from "vitest/config";

/** What is broken fails by what it shows: these only end a test that hangs, also where everything else is busy. */
const patient = { testTimeout: 180_000, hookTimeout: 180_000, expect: { poll: { timeout: 30_000 } } };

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
          ...patient,
          name: "rules",
          environment: "node",
          include: ["{app,contract,server}/**/*.test.ts"],
          exclude: ["**/*.dom.test.ts"],
        },
      },
      {
        extends: "./vite.config.ts",
        test: {
          ...patient,
          name: "parts",
          environment: "jsdom",
          include: ["app/**/*.dom.test.ts"],
          server: { deps: { inline: ["vant"] } },
        },
      },
      {
        extends: "./vite.config.ts",
        test: {
          ...patient,
          name: "browser",
          environment: "node",
          include: ["test/**/*.test.ts"],
          exclude: ["test/webkit/**"],
          globalSetup: "test/unpackBrowser.ts",
          // A browser on a busy machine may miss a moment; what is really broken fails again.
          retry: process.env.CI ? 1 : 0,
        },
      },
      {
        extends: "./vite.config.ts",
        test: {
          ...patient,
          name: "webkit",
          env: { FONTCONFIG_PATH: "/etc/fonts" }, // both browsers draw with the machine's own letters
          environment: "node",
          include: ["test/webkit/*.test.ts"],
          globalSetup: "test/unpackBrowser.ts",
          retry: process.env.CI ? 1 : 0,
        },
      },
    ],
  },
});
