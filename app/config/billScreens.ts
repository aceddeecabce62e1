import { billKinds, type PageModule } from "@contract/bills";
import type { Address } from "./pages";

type ScreenOf<Kind extends PageModule> = Kind extends PageModule
  ? `/${(typeof billKinds)[Kind]["pkg"]}/${Kind}/${Kind}`
  : never;

/** The screen on which such a bill is written. */
export const billScreen = (kind: PageModule): Address =>
  `/${billKinds[kind].pkg}/${kind}/${kind}` as ScreenOf<PageModule>;
