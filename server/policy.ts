import { createHash } from "node:crypto";

const everywhere = "base-uri 'none'; object-src 'none'; form-action 'self'; frame-ancestors 'self'";

/** The scripts that stand in a page run by their own text: one that somebody smuggles in does not. */
const allowed = (scripts: string[]) =>
  scripts.map((script) => ` 'sha256-${createHash("sha256").update(script).digest("base64")}'`).join("");

const scriptsIn = (page: string) => Array.from(page.matchAll(/<script>(.*?)<\/script>/gs), ([, script]) => script!);

/** For the application: codes are read and drawn by WebAssembly, pictures are shown before they are sent. */
export const appPolicy = (page: string) =>
  [
    "default-src 'self'",
    `script-src 'self' 'wasm-unsafe-eval'${allowed(scriptsIn(page))}`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "media-src 'self' data: blob:",
    "font-src 'self' data:",
    "connect-src 'self' data: blob:",
    everywhere,
  ].join("; ");

/** For papers that the server draws: they show themselves, and run nothing but their own `scripts`. */
export const paperPolicy = (scripts: string[] = []) =>
  [
    "default-src 'none'",
    "style-src 'unsafe-inline'",
    "img-src 'self' data:",
    ...(scripts.length ? [`script-src${allowed(scripts)}`] : []),
    everywhere,
  ].join("; ");
