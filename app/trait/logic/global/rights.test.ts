/*
 * Runs renewRights() against a faked fetch and checks which answers may replace the rights kept in
 * storage. Before a test, a token, a user type and the right sale_add are stored; the faked server
 * then fails, refuses or answers late. What counts afterwards is the stored rootList, since
 * renewRights() itself returns nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeRights } from "../../auth";
import { feedback } from "../../feedback";
import { getStorageSync, removeStorageSync, setStorageSync } from "../../storage";
import { renewRights } from "./rights";

const server = vi.fn<() => Promise<Response>>();
const rights = (name: string) => [{ name }];
const replyWith = (name: string) => Response.json({ state: "success", info: { rootList: rights(name) } });
/** The next call is answered when the function that this gives is called. */
function holdAnswer() {
  // The promise runs its function at once, so the real resolver has replaced this empty one before
  // the return.
  let answer = (_reply: Response) => {};
  server.mockReturnValueOnce(new Promise((done) => (answer = done)));
  return answer;
}
const isAsked = (times: number) => vi.waitFor(() => expect(server).toHaveBeenCalledTimes(times));

beforeEach(() => {
  server.mockReset();
  vi.stubGlobal("requestAnimationFrame", (step: () => void) => setTimeout(step));
  vi.stubGlobal("fetch", server);
  setStorageSync("token", "first");
  setStorageSync("userType", 2);
  storeRights(rights("sale_add"));
});
afterEach(() => void vi.unstubAllGlobals());

test("without an answer the rights stay, and nobody is told", async () => {
  server.mockRejectedValueOnce(new TypeError("no route"));
  await renewRights();
  server.mockResolvedValueOnce(Response.json({ state: "error", info: "稍后再试" }));
  await renewRights();
  expect(server).toHaveBeenCalledTimes(2);
  expect(getStorageSync("rootList")).toEqual(rights("sale_add"));
  expect(feedback.toast).toBeUndefined();
});

test.each([
  {
    meanwhile: "he has signed out",
    change: () => ["token", "rootList"].forEach(removeStorageSync),
    left: false,
  },
  {
    meanwhile: "somebody else has signed in",
    change() {
      setStorageSync("token", "second");
      storeRights(rights("room_add"));
    },
    left: rights("room_add"),
  },
])("an answer comes to nothing when $meanwhile", async ({ change, left }) => {
  const answer = holdAnswer();
  const renewed = renewRights();
  // renewRights() reads the token just before it asks. A change made sooner would be taken for the
  // starting state, and the late answer would be stored.
  await isAsked(1);
  change();
  answer(replyWith("purchase_add"));
  await renewed;
  expect(getStorageSync("rootList")).toEqual(left);
});

test("an answer that was overtaken does not bring old rights back", async () => {
  const answer = holdAnswer();
  const first = renewRights();
  await isAsked(1);
  server.mockResolvedValueOnce(replyWith("purchase_add"));
  // The token stays the same here, so the turn alone tells that the first answer is out of date.
  await renewRights();
  answer(replyWith("sale_add"));
  await first;
  expect(getStorageSync("rootList")).toEqual(rights("purchase_add"));
});
