import type { PickKey } from "@/trait/handBacks";
import type { Named } from "@/trait/logic/global";
import type { DateCode } from "../the-datetime/picking";

/** One line of an editor or a filter panel. Its words are those of the caption unless told otherwise. */
export type Field = {
  field: string;
  label: string;
  placeholder?: string;
  required?: true;
  readonly?: true;
  /** Shown only while this holds. */
  when?: () => boolean;
  /** Told by a tap on the question mark beside the caption. */
  help?: string;
} & (
  | { entry?: "text" | "textarea" | "tel" | "digit" | "amount" | "password" }
  /** "1" while it is on, else "0". */
  | { entry: "switch" }
  /** A day, unless the code asks for more. The bounds of a period take in whole days while nobody has set them. */
  | { entry: "date"; dateCode?: DateCode; bound?: "start" | "end" }
  /** Picked on another screen, which hands the record back under the key, or one of them. */
  | {
      entry: "choose";
      open: () => void;
      key: PickKey | readonly PickKey[];
      /** Takes what the pick says beside its id. */
      picked?: (form: Form["form"], key: PickKey) => void;
    }
  /** Picked from a sheet of named records. */
  | { entry: "sheet"; load: () => Promise<readonly Named[] | undefined> }
);

/** Values by field, and the words shown for those that were chosen elsewhere. */
export interface Form {
  form: Record<string, string | number | boolean | null | undefined>;
  shown: Record<string, string>;
  /** Of a form that loads. */
  state?: string;
}

export function choose({ form, shown }: Form, field: string, { id, name }: Named) {
  form[field] = id;
  shown[field] = name;
}
