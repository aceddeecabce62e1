import { Refusal } from "../refusal";

interface Line {
  length: number;
  last: Promise<unknown>;
}

/** Work that is done one after the other for each key; more than `most` do not wait for it. */
export class Turns {
  private readonly lines = new Map<string, Line>();

  constructor(private readonly most = Infinity) {}

  async take<T>(key: string, work: () => Promise<T>): Promise<T> {
    const line = this.lines.get(key) ?? { length: 0, last: Promise.resolve() };
    if (line.length >= this.most) throw new Refusal("请稍后再试");
    line.length++;
    this.lines.set(key, line);
    const turn = line.last.then(work);
    line.last = turn.catch(() => {});
    try {
      return await turn;
    } finally {
      if (--line.length === 0) this.lines.delete(key);
    }
  }
}
