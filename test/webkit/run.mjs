import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { runnerImport } from "vite";

// Debian's packages, which npm cannot bring: who has none still has all other tests.
const { module } = await runnerImport("./test/webkit/programs.ts");
const { browser, driver, display, font } = module;
if ([browser, driver, display, font].every((file) => file && existsSync(file))) {
  const tests = "npm run build && npx vitest run --project webkit";
  const { status } = spawnSync(tests, { shell: true, stdio: "inherit" });
  process.exitCode = status ?? 1;
} else {
  console.log("Not tested in WebKit: that needs Debian's packages webkit2gtk-driver, xvfb and fonts-wqy-microhei");
}
