import { readValue, removeValue, writeValue } from "./storage";

interface Device {
  /** "" when it is not told. */
  model: string;
  /** "Android 14", "iOS 17.2" … */
  system: string;
}

const PLAYED = "playedSystem";

/** A computer plays another system, "Android" for one; "" ends the play. */
export const playSystem = (name: string) => (name ? writeValue(PLAYED, name) : removeValue(PLAYED));
export const playedSystem = () => String(readValue(PLAYED) ?? "");

export function readDevice(): Device {
  const agent = globalThis.navigator?.userAgent ?? "";
  const [, version, model = ""] = /Android ([\d.]+)(?:; ([^;)]+))?/.exec(agent) ?? [];
  const apple = /(iPhone|iPad).* OS ([\d_]+)/.exec(agent);
  const played = playedSystem();
  if (played) return { model: "", system: played };
  // Browsers put "K" where they keep the model to themselves.
  if (version) return { model: model === "K" ? "" : model, system: `Android ${version}` };
  if (apple) return { model: apple[1]!, system: `iOS ${apple[2]!.replaceAll("_", ".")}` };
  return { model: "", system: /Windows|Mac OS|Linux/.exec(agent)?.[0] ?? "" };
}

export const isAndroid = () => /android/i.test(readDevice().system);
