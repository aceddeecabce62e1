import { spawn, spawnSync } from "node:child_process";
import { fileURLToPath } from "node:url";

// Server and application side by side: both follow each change, and one end ends all.
const cwd = fileURLToPath(new URL("..", import.meta.url));
const vite = fileURLToPath(new URL("../node_modules/vite/bin/vite.js", import.meta.url));
const serverBuild = [vite, "build", "--config", "vite.server.config.ts", "--logLevel", "warn"];
const { PORT = "8080" } = process.env;
const env = { SERVER: `http://127.0.0.1:${PORT}`, ...process.env, TLS_CERT: "", TLS_KEY: "" };
const options = { cwd, env, stdio: "inherit" };

if (spawnSync(process.execPath, serverBuild, options).status) process.exit(1);
const children = [
  [...serverBuild, "--watch"],
  ["--watch", "--watch-preserve-output", "dist/server/main.js"],
  [vite],
].map((args) => spawn(process.execPath, args, options));

const stop = () => children.forEach((child) => child.kill());
children.forEach((child) => child.once("exit", stop));
process.once("SIGINT", stop);
process.once("SIGTERM", stop);
