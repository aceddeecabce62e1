import { randomBytes, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";

const derive = promisify<string, Buffer, number, Buffer>(scrypt);
const LENGTH = 32;

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString("hex")}:${(await derive(password, salt, LENGTH)).toString("hex")}`;
}

const unknown = `${"0".repeat(32)}:${"0".repeat(LENGTH * 2)}`;

/** Takes as long for a missing user as for a wrong password. */
export async function isPassword(password: string, stored = unknown): Promise<boolean> {
  const [salt = "", hash = ""] = stored.split(":");
  return timingSafeEqual(await derive(password, Buffer.from(salt, "hex"), LENGTH), Buffer.from(hash, "hex"));
}
