import { toLink } from "@/platform/screens";
import { cardPicture, type Card } from "@/trait/share";

const kinds = {
  sale: { title: "销售电子单据", page: "pagesSale/sale/shareDetail" },
  reSale: { title: "销售退货电子单据", page: "pagesSale/reSale/shareDetail" },
} as const;
/** Bills that their customer can open without a login. */
type CardKind = keyof typeof kinds;
export const isCardKind = (kind: string): kind is CardKind => Object.hasOwn(kinds, kind);

export interface CardWords {
  /** As the server gives it with the bill; empty for users who may not share it. */
  shareStr: string;
  number: string;
  time: string;
  customer: string;
  nums: string | number;
  money: string | number;
}

export function billCard(kind: CardKind, { shareStr, ...words }: CardWords): Card {
  const { title, page } = kinds[kind];
  const { time, number, customer, nums, money } = words;
  return {
    title,
    path: toLink(page, { encodeStr: decodeURIComponent(shareStr), number }),
    imageUrl: cardPicture(kind, { time, number, customer, nums, money }),
  };
}
