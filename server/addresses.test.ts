/*
 * Checks which addresses a server names for phones, and when the start warns that others can read
 * along. The network interfaces are made up and handed in, so the results do not depend on the
 * machine that runs the tests.
 */
import type { NetworkInterfaceInfo } from "node:os";
import { expect, test } from "vitest";
import { addressesOf, isOverheard } from "./addresses";

const at = (address: string, internal = false) =>
  ({ address, internal, family: address.includes(":") ? "IPv6" : "IPv4" }) as NetworkInterfaceInfo;
const loopback = [at("127.0.0.1", true), at("::1", true)];
const networks = { lo: loopback, wlan0: [at("192.168.1.20"), at("fe80::1")], eth0: [at("10.0.0.7")] };

test.each([
  ["0.0.0.0", "0.0.0.0", networks, ["http://192.168.1.20:80", "http://10.0.0.7:80"]],
  ["::", "::", networks, ["http://192.168.1.20:80", "http://10.0.0.7:80"]],
  ["0.0.0.0", "0.0.0.0", { lo: loopback }, ["http://127.0.0.1:80"]],
  ["::1", "::1", networks, ["http://[::1]:80"]],
  ["shop.local", "192.168.1.20", networks, ["http://shop.local:80"]],
])("a server on %s is opened where phones reach it", (host, address, interfaces, expected) => {
  expect(addressesOf({ address, port: 80, family: "" }, host, "http", interfaces)).toEqual(expected);
});

test.each([
  ["http://192.168.1.20:80", true],
  ["http://shop.local:80", true],
  ["https://192.168.1.20:443", false],
  ["http://127.0.0.1:8080", false],
  ["http://[::1]:80", false],
])("the start warns of %s: %s", (address, isWarned) => {
  expect(isOverheard(address)).toBe(isWarned);
});
