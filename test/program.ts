import { spawn } from "node:child_process";
import { tmpdir } from "node:os";
import { resolve } from "node:path";

interface Opened {
  address: string;
  user: string;
  password: string;
}

/** The built server in a process of its own, as its user starts it. */
export function startProgram(dataDir: string, env: Record<string, string> = {}) {
  const child = spawn(process.execPath, [resolve("dist/server/main.js")], {
    cwd: tmpdir(),
    env: { PATH: process.env.PATH, PORT: "0", DATA_DIR: dataDir, ...env },
  });
  let output = "";
  const ended = new Promise<number | null>((done) => child.once("close", done));
  /** What its user reads off. */
  const opened = new Promise<Opened>((done) => {
    const read = (part: Buffer) => {
      output += String(part);
      const [, address, user, password] =
        /Open (\S+)\n(?:.*\n)*?Sign in as (\S+) with the password (\S+)\n/.exec(output) ?? [];
      if (address && user && password) done({ address, user, password });
    };
    child.stdout.on("data", read);
    child.stderr.on("data", read);
  });
  return {
    opened,
    ended: ended.then((code) => ({ code, output })),
    kill: async () => {
      child.kill("SIGKILL");
      await ended;
    },
  };
}
