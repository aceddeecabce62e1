import type { Address } from "../app/config/pages";
import { blank, figures, stored } from "./askingScreens";
import { forms, type TriedForm } from "./forms";
import type { Shop } from "./shop";
import { fill } from "./unansweredPhones";

/** What these are about, without which they lead home. */
const about: Partial<Record<Address, string>> = {
  "/pagesOther/share/img": "module=sale&id={sale}&isTt=0",
  "/pagesOther/ht/ht": "module=sale&id={sale}",
  "/pagesBase/login/confirmPc": "code=1",
};

/** The links that lead to a screen: with a record that is stored, or above the form to which it belongs. */
export function wayTo(shop: Shop, address: Address) {
  const form: TriedForm | undefined = (forms as Partial<Record<Address, TriedForm>>)[address];
  if (form?.above) return [form.above, `${address}?${String(form.query)}`];
  const known = [...stored, ...figures, ...blank].find(({ link }) => link.split("?")[0] === address);
  return [fill(shop, known?.link ?? `${address}?${about[address] ?? ""}`)];
}
