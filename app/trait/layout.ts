import { scrollScreen, topOfElement } from "@/platform/screens";

export const toTopEst = () => scrollScreen(0);

/** The offset is the screen's own scroll position when the element shall stand at the top. */
export function toTarget(selector: string, offset = 0) {
  const top = topOfElement(selector);
  if (top !== undefined) scrollScreen(top + offset);
}
