import { expect, test } from "vitest";
import { makeSignature } from "./call";

test("the signature covers every parameter but itself, in byte order", () => {
  const call = { token: "T", timeStamp: "1700000000000", app_key: "k1" };
  expect(makeSignature(call, "S")).toBe("8b36f23e391de5da7889f18673542bee");
  expect(makeSignature({ ...call, signature: "x" }, "S")).toBe("8b36f23e391de5da7889f18673542bee");
  expect(makeSignature({ ...call, Name: "" }, "S")).not.toBe(makeSignature(call, "S"));
});
