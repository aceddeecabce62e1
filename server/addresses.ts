import type { AddressInfo } from "node:net";
import { networkInterfaces } from "node:os";

/** What a server that listens on every address of its machine says it listens on. */
const everywhere = ["0.0.0.0", "::"];

function hostsInNetworks(interfaces: ReturnType<typeof networkInterfaces>) {
  const all = Object.values(interfaces).flatMap((addresses = []) => addresses);
  const outside = all.filter(({ internal, family }) => !internal && family === "IPv4");
  return outside.length ? outside.map(({ address }) => address) : ["127.0.0.1"];
}

/** What a phone opens to reach a server that was told to listen on `host`. */
export function addressesOf(
  listening: AddressInfo,
  host: string,
  protocol: "http" | "https",
  interfaces = networkInterfaces(),
) {
  const hosts = everywhere.includes(listening.address) ? hostsInNetworks(interfaces) : [host];
  return hosts.map((name) => `${protocol}://${name.includes(":") ? `[${name}]` : name}:${listening.port}`);
}

/** Whether others in the network can read along what a phone sends there. */
export function isOverheard(address: string) {
  const { protocol, hostname } = new URL(address);
  return protocol === "http:" && !/^(127\..*|localhost|\[::1\])$/.test(hostname);
}
