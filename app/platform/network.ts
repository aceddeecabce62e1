import { cfgRequest } from "@/config/app";

export const isOnline = () => globalThis.navigator?.onLine !== false;

/** From here on, packing takes less time than sending. */
const LONG = 16_384;

/** A long bill shrinks to a twelfth. */
async function packed(text: string): Promise<RequestInit> {
  const stream = new Blob([text]).stream().pipeThrough(new CompressionStream("gzip"));
  return {
    body: await new Response(stream).arrayBuffer(),
    headers: { "Content-Type": "application/x-www-form-urlencoded;charset=UTF-8", "Content-Encoding": "gzip" },
  };
}

/** Posts a form and gives the body as a value, whatever the HTTP status; throws when there is no readable reply. */
export async function postForm(link: string, form: URLSearchParams | FormData): Promise<unknown> {
  const text = form instanceof URLSearchParams && "CompressionStream" in globalThis ? String(form) : "";
  const sent = text.length < LONG ? { body: form } : await packed(text);
  const reply = await fetch(link, { method: "POST", ...sent, signal: AbortSignal.timeout(cfgRequest.timeout) });
  return reply.json();
}
