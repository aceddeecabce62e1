import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { runnerImport } from "vite";

// `npm start` as on a new machine: the page opens and the printed login works.
const dataDir = mkdtempSync(join(tmpdir(), "first-start-"));
const child = spawn("npm", ["start"], {
  detached: true, // npm does not hand signals on: its whole group is stopped
  env: { ...process.env, PORT: "0", DATA_DIR: dataDir },
  stdio: ["ignore", "pipe", "inherit"],
});
const ended = new Promise((done) => child.once("close", done));
const late = setTimeout(() => process.kill(-child.pid), 120_000);

try {
  let output = "";
  let login;
  for await (const part of child.stdout) {
    output += part;
    login = /Open (\S+)\nSign in as (\S+) with the password (\S+)\n/.exec(output);
    if (login) break;
  }
  if (!login) throw new Error(`The server did not start:\n${output}`);
  const [, address, user, password] = login;
  const page = await fetch(address);
  if (!page.ok || !(await page.text()).includes('id="app"')) throw new Error(`No application at ${address}`);
  const { module } = await runnerImport("./test/client.ts");
  await (await module.connect(address)).login(user, password);
  console.log(`Started at ${address}, signed in as ${user}`);
} finally {
  clearTimeout(late);
  if (child.exitCode === null) process.kill(-child.pid);
  await ended;
  rmSync(dataDir, { recursive: true, force: true });
}
