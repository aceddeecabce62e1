import { spawn, type SpawnOptions } from "node:child_process";
import { once } from "node:events";
import { createServer, type AddressInfo } from "node:net";
import type { Readable } from "node:stream";
import { vi } from "vitest";
import { password } from "../shop";
import * as programs from "./programs";

/** The name under which the driver hands out an element. */
const ELEMENT = "element-6066-11e4-a52e-4f735466cecf";
type Found = Record<typeof ELEMENT, string>;

/** As long as a busy machine may take. */
const patient = { timeout: 30_000, interval: 100 };

/** Starts a program that ends with this process, however that comes to its end. */
const startBound = (program: string, args: string[], options: SpawnOptions) =>
  spawn("setpriv", ["--pdeathsig", "KILL", program, ...args], options);

async function freePort() {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  server.close();
  await once(server, "close");
  return port;
}

/** A display that nobody sees, and the driver on it. The browser ends with its display. */
async function startDriver() {
  const display = startBound(programs.display, ["-displayfd", "3", "-screen", "0", "800x1000x24"], {
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  const [number] = (await once(display.stdio[3] as Readable, "data")) as [Buffer];
  const port = await freePort();
  const driver = startBound(programs.driver, [`--port=${port}`], {
    stdio: "ignore",
    env: {
      ...process.env,
      DISPLAY: `:${String(number).trim()}`,
      WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: "1", // root gets no sandbox, and only our own pages are opened
    },
  });
  function close() {
    driver.kill();
    display.kill();
  }
  return { address: `http://127.0.0.1:${port}`, close };
}

async function send(address: string, method: "GET" | "POST" | "DELETE", body?: object) {
  const reply = await fetch(address, { method, body: body && JSON.stringify(body) });
  const { value } = (await reply.json()) as { value: unknown };
  if (!reply.ok) throw new Error(`${method} ${address}: ${JSON.stringify(value)}`);
  return value;
}

/** What reads so, or is called so, on the screen that is seen; the whole button when it stands on one. */
function pathOf(words: string, within: string) {
  const isCalledSo = `normalize-space() = '${words}' or @placeholder = '${words}' or @aria-label = '${words}'`;
  const isInnermost = `not(*[normalize-space() = '${words}'])`;
  const isSeen = "not(ancestor::*[contains(@class, 'below')])";
  const path = `//*[contains(@class, '${within}')]//*[${isCalledSo}][${isInnermost}][${isSeen}]`;
  return `(${path}/ancestor-or-self::*[self::button or @role='button'][1] | ${path})[1]`;
}

/** An iPhone's engine, in the size of a phone. */
export async function startWebKit(userAgent: string) {
  const driver = await startDriver();
  const browserOptions = {
    binary: programs.browser,
    args: ["--automation", "--full-screen", `--user-agent=${userAgent}`],
  };
  const capabilities = {
    alwaysMatch: { "webkitgtk:browserOptions": browserOptions, timeouts: { script: 120_000 } },
  };
  const start = () => send(`${driver.address}/session`, "POST", { capabilities }) as Promise<{ sessionId: string }>;
  const { sessionId } = await vi.waitFor(start, patient).catch((error: unknown) => {
    driver.close();
    throw error;
  });
  const session = `${driver.address}/session/${sessionId}`;
  const post = (command: string, body: object = {}) => send(`${session}/${command}`, "POST", body);
  await post("window/rect", { x: 0, y: 0, width: 390, height: 844 });

  /** Finds it as soon as it is there, and does something with it as soon as that is possible. */
  async function meet(words: string, within = "", command = "", body = {}) {
    const attempt = async () => {
      const found = await post("element", { using: "xpath", value: pathOf(words, within) });
      if (command) await post(`element/${(found as Found)[ELEMENT]}/${command}`, body);
    };
    await vi.waitFor(attempt, patient).catch((error: unknown) => {
      throw new Error(`“${words}” was waited for in vain`, { cause: error });
    });
  }

  return {
    open: (url: string) => post("url", { url }),
    /** Runs a function of the test in the page, and waits for what it gives. */
    async evaluate<Given extends unknown[], Result>(
      run: (...given: Given) => Result | Promise<Result>,
      ...given: Given
    ) {
      const script = `const done = arguments[arguments.length - 1];
        const answer = async () => (${run})(...[...arguments].slice(0, -1));
        answer().then((value) => done({ value }), (error) => done({ error: String(error) }));`;
      const reply = await post("execute/async", { script, args: given });
      const { value, error } = reply as { value: Result; error?: string };
      if (error) throw new Error(error);
      return value;
    },
    see: (words: string) => meet(words),
    tap: (words: string, within?: string) => meet(words, within, "click"),
    type: (words: string, text: string) => meet(words, "", "value", { text }),
    picture: () => send(`${session}/screenshot`, "GET") as Promise<string>,
    async close() {
      await send(session, "DELETE").catch(() => {});
      driver.close();
    },
  };
}
export type WebKit = Awaited<ReturnType<typeof startWebKit>>;

export const iPhone =
  "Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.5 Mobile/15E148 Safari/604.1";

export async function signIn(phone: WebKit, address: string) {
  await phone.open(address);
  await phone.type("请输入用户名", "demo");
  await phone.type("请输入密码", password);
  await phone.tap("立即登录");
  await phone.see("今日概况");
}
