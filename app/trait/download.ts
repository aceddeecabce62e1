import { cfgRequest } from "@/config/app";
import { _hideLoading } from "./feedback";

/** Fetches a file; undefined when there is none. `progress` hears 0 to 100 where the server tells the size. */
export async function downFile(link: string, progress?: (percent: number) => void): Promise<Blob | undefined> {
  try {
    const reply = await fetch(link, { signal: AbortSignal.timeout(cfgRequest.timeout) });
    if (reply.status !== 200 || !reply.body) return undefined;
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
    return new Blob(parts, { type: reply.headers.get("content-type") ?? "" });
  } catch {
    return undefined;
  } finally {
    _hideLoading();
  }
}
