import { randomBytes } from "node:crypto";
import { Refusal } from "../refusal";

const LIFE = 3 * 60_000;
/** So long a PC may ask again for a login whose reply was lost. */
const AGAIN = 60_000;
/** More are waited for by nobody; without a limit anybody could fill the memory. */
const MOST = 1000;
/** One PC shows a new code every three minutes, or after each refusal. */
const MOST_OF_SENDER = 30;

interface Waiting {
  /** Network address of the PC. */
  sender: string;
  secret: string;
  /** No time of day: that may be set. */
  until: number;
  /** Who has scanned it. */
  user?: number;
  state: "shown" | "announced" | "confirmed";
  isFetched?: true;
}

/** Codes that PCs show, until a phone has signed them in. */
export class PcLogins {
  private readonly codes = new Map<string, Waiting>();

  show(sender: string) {
    this.forgetOld();
    const own = [...this.codes.values()].filter((waiting) => waiting.sender === sender).length;
    if (own >= MOST_OF_SENDER || this.codes.size >= MOST) throw new Refusal("请稍后再试");
    const code = randomBytes(18).toString("base64url");
    const secret = randomBytes(24).toString("base64url");
    this.codes.set(code, { sender, secret, until: performance.now() + LIFE, state: "shown" });
    return { code, secret };
  }

  announce(code: string, user: number) {
    const waiting = this.find(code);
    if (waiting.state === "confirmed" || (waiting.user ?? user) !== user) throw new Refusal("二维码已失效，请刷新");
    Object.assign(waiting, { state: "announced", user });
  }

  /** Only who has announced the code answers for it, once. */
  answer(code: string, user: number, isConfirmed: boolean) {
    const waiting = this.find(code);
    if (waiting.state !== "announced" || waiting.user !== user) throw new Refusal("二维码已失效，请刷新");
    if (isConfirmed) waiting.state = "confirmed";
    else this.codes.delete(code);
  }

  /** What the PC learns. */
  ask(code: string, secret: string): { state: "shown" | "announced" | "ended" } | { state: "confirmed"; user: number } {
    this.forgetOld();
    const waiting = this.codes.get(code);
    if (!waiting || waiting.secret !== secret) return { state: "ended" };
    if (waiting.state !== "confirmed") return { state: waiting.state };
    if (!waiting.isFetched) Object.assign(waiting, { isFetched: true, until: performance.now() + AGAIN });
    return { state: "confirmed", user: waiting.user! };
  }

  private find(code: string): Waiting {
    this.forgetOld();
    const waiting = this.codes.get(code);
    if (!waiting) throw new Refusal("二维码已失效，请刷新");
    return waiting;
  }

  private forgetOld() {
    for (const [code, { until }] of this.codes) if (until < performance.now()) this.codes.delete(code);
  }
}
