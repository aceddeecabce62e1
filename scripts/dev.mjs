import { spawn, spawnSync } from "node:child_process";
import { createInterface } from "node:readline";
import { fileURLToPath } from "node:url";
import { createServer } from "vite";

// Server and application side by side: both follow each change, and one end ends all.
const root = fileURLToPath(new URL("..", import.meta.url));
const vite = fileURLToPath(new URL("../node_modules/vite/bin/vite.js", import.meta.url));
const serverBuild = [vite, "build", "--config", "vite.server.config.ts", "--logLevel", "warn"];
const { HOST, PORT } = process.env;
const env = { ...process.env, HOST: "127.0.0.1", TLS_CERT: "", TLS_KEY: "" };
const options = { cwd: root, env, stdio: "inherit" };

if (spawnSync(process.execPath, serverBuild, options).status) process.exit(1);

process.env.SERVER ??= `http://127.0.0.1:${PORT || 8080}`;
const application = await createServer({ root, server: { host: HOST } });
await application.listen();

// Without its lock, which would keep everybody else from building meanwhile.
const building = spawn(process.execPath, [...serverBuild, "--watch", "--bypass-lock"], options);
const server = spawn(process.execPath, ["--watch", "--watch-preserve-output", "dist/server/main.js"], {
  ...options,
  stdio: ["inherit", "pipe", "inherit"],
});
for (const child of [building, server]) {
  child.once("exit", () => process.exit());
  process.once("exit", () => child.kill());
}
process.once("SIGINT", () => process.exit());
process.once("SIGTERM", () => process.exit());

// At its own address the server has no application, or an old one: the one that follows each change is named instead.
createInterface(server.stdout).on("line", (line) => {
  if (!line.startsWith("Open ")) return console.log(line);
  const { local, network } = application.resolvedUrls;
  for (const address of [...local, ...network]) console.log(`Open ${address}`);
});
