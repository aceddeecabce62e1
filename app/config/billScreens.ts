import { billKinds, type BillKind } from "@contract/bills";
import type { Address } from "./pages";

type ScreenOf<Kind extends BillKind> = Kind extends BillKind
  ? `/${(typeof billKinds)[Kind]["pkg"]}/${Kind}/${Kind}`
  : never;

/** The screen on which such a bill is written. */
export const billScreen = (kind: BillKind): Address => `/${billKinds[kind].pkg}/${kind}/${kind}` as ScreenOf<BillKind>;
