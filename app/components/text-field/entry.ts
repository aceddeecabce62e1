interface EntryRules {
  /** Places after the point; 0 for no limit. With a limit only what is signed goes below zero. */
  places: number;
  /** Only digits, points and a leading minus sign. */
  signed: boolean;
}

/** What a field keeps of the text that the keyboard delivers. */
export function filterEntry(typed: string, { places, signed }: EntryRules): string {
  let text = places && !signed && Number(typed) < 0 ? "0" : typed;
  if (signed) {
    text = text.replace(/[^\d.-]/g, "");
    if (text.lastIndexOf("-") > 0) text = "1";
  }
  if (places && text.includes(".")) {
    const [whole, rest = ""] = text.split(".");
    text = `${whole}.${rest.slice(0, places)}`;
  }
  return text;
}

/** The same entry with the other sign; one that is empty begins with a minus. */
export const turned = (typed: string) => (typed.startsWith("-") ? typed.slice(1) : `-${typed}`);
