import { cfgRequest } from "@/config/app";

export const isOnline = () => globalThis.navigator?.onLine !== false;

/** Posts a form and gives the body as a value, whatever the HTTP status; throws when there is no readable reply. */
export async function postForm(link: string, form: URLSearchParams | FormData): Promise<unknown> {
  const reply = await fetch(link, { method: "POST", body: form, signal: AbortSignal.timeout(cfgRequest.timeout) });
  return reply.json();
}
