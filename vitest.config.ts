import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    projects: [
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
        test: { name: "parts", environment: "jsdom", include: ["app/**/*.dom.test.ts"] },
      },
      {
        test: {
          name: "browser",
          environment: "node",
          include: ["test/**/*.test.ts"],
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
