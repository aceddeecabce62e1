import { cfgRequest } from "@/config/app";
import { _hideLoading } from "./feedback";

export interface Downloaded {
  file?: Blob;
  /** Why there is none, where the server has said so. */
  fault?: string;
}

/** What the server answers when it refuses a file: the reason, as text. */
const REFUSED = 400;

/** Fetches a file. `progress` hears 0 to 100 where the server tells the size. */
export async function downFile(link: string, progress?: (percent: number) => void): Promise<Downloaded> {
  try {
    const reply = await fetch(link, { signal: AbortSignal.timeout(cfgRequest.timeout) });
    if (reply.status === REFUSED) return { fault: await reply.text() };
    if (reply.status !== 200 || !reply.body) return {};
    const size = Number(reply.headers.get("content-length"));
    const parts: BlobPart[] = [];
    let received = 0;
    for (const reader = reply.body.getReader(); ;) {
      const { done, value } = await reader.read();
      if (done) break;
      parts.push(value);
      received += value.length;
      if (size) progress?.(Math.floor((received / size) * 100));
    }
    return { file: new Blob(parts, { type: reply.headers.get("content-type") ?? "" }) };
  } catch {
    return {};
  } finally {
    _hideLoading();
  }
}
