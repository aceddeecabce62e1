import { randomBytes, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import { Turns } from "./turns";

const hash = promisify<string, Buffer, number, Buffer>(scrypt);
const LENGTH = 32;

/** One at a time: replies are packed on the same few threads, and must not wait behind many guesses. */
const turns = new Turns();
const derive = (password: string, salt: Buffer) => turns.take("", () => hash(password, salt, LENGTH));

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString("hex")}:${(await derive(password, salt)).toString("hex")}`;
}

const unknown = `${"0".repeat(32)}:${"0".repeat(LENGTH * 2)}`;

/** Takes as long for a missing user as for a wrong password. */
export async function isPassword(password: string, known = unknown): Promise<boolean> {
  const [salt = "", stored = ""] = known.split(":");
  return timingSafeEqual(await derive(password, Buffer.from(salt, "hex")), Buffer.from(stored, "hex"));
}
