import type { Replies } from "@contract/replies";
import { useAsked, type Asked } from "@/trait/asked";
import type { Params } from "@/trait/request";

/** What one request tells of a row: asked for at once. */
export function useDetail<Path extends keyof Replies>(path: Path, params: Params): Asked<Replies[Path]> {
  const detail = useAsked(path);
  void detail.ask(params);
  return detail;
}
