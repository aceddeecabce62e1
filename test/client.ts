/*
 * Signs form fields and posts them to a running server. connect takes the keys from the server's
 * own config.js, and login wraps call so that a signed-in Ask is used just like a bare one.
 */
import { makeSignature, type ServerReply } from "../contract/call";

export type Ask = (path: string, fields?: Record<string, string | number>) => Promise<ServerReply>;

export const sign = (keys: { app_key: string; app_secret: string }, fields: Record<string, string | number>) => {
  const given = { app_key: keys.app_key, timeStamp: Date.now(), ...fields };
  // Turned into text before signing, so the signature covers exactly what is posted.
  const texts = Object.fromEntries(Object.entries(given).map(([name, value]) => [name, String(value)]));
  return { ...texts, signature: makeSignature(texts, keys.app_secret) };
};

/** Speaks to a running server as the application does. */
export async function connect(address: string) {
  const script = await (await fetch(`${address}/config.js`)).text();
  // Cuts the object out of the script, from the first brace to the last; without one, JSON.parse
  // throws on the empty text.
  const keys = JSON.parse(/\{.*\}/.exec(script)?.[0] ?? "") as { app_key: string; app_secret: string };

  const call: Ask = async (path, fields = {}) => {
    const body = new URLSearchParams(sign(keys, fields));
    return (await fetch(`${address}/api${path}`, { method: "POST", body })).json() as Promise<ServerReply>;
  };

  /** Gives a `call` that carries this user's token. */
  const login = async (username: string, password: string): Promise<Ask> => {
    const reply = await call("/login/does", { username, password });
    if (reply.state !== "success") throw new Error(`${username} cannot sign in: ${String(reply.info)}`);
    const { token } = reply.info as { token: string };
    // A token given in fields replaces the user's own.
    return (path, fields) => call(path, { token, ...fields });
  };

  return { address, keys, call, login };
}
