import { isAddress, type Address } from "@/config/pages";

export type Query = Readonly<Record<string, string>>;
export type QueryValues = Readonly<Record<string, string | number | boolean | null | undefined>>;

/** The only place that encodes: "/a/b", { name: "A&B" } → "/a/b?name=A%26B". */
export function toLink(address: string, query: QueryValues = {}): string {
  const pairs = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(String(value ?? ""))}`);
  return pairs.length ? `${address}?${pairs.join("&")}` : address;
}

/** The only place that decodes. A "+" stays a "+": codes and names may hold one. */
export function fromLink(link: string): { address: string; query: Query } {
  const [, address = "", rest = ""] = /^([^?]*)\??(.*)$/s.exec(link) ?? [];
  const query: Record<string, string> = {};
  for (const pair of rest.split("&").filter(Boolean)) {
    const at = pair.indexOf("=");
    query[at < 0 ? pair : pair.slice(0, at)] = at < 0 ? "" : decode(pair.slice(at + 1));
  }
  return { address, query };
}

function decode(text: string) {
  try {
    return decodeURIComponent(text);
  } catch {
    return text; // typed by hand, with a lone "%"
  }
}

/** For addresses that are put together: what names no screen opens none. */
export const asAddress = (text: string): Address | "none" => (isAddress(text) ? text : "none");
