interface Named {
  name: string;
}
/** What reports tell of a goods beside its figures. */
export interface ReportedGoods {
  id: string | number;
  name: string;
  number: string;
  spec: string;
  location: string;
  img: string;
  imgBig: string;
  unitinfo: Named | null;
  brandinfo: Named | null;
}

export const unitOf = ({ unitinfo }: Pick<ReportedGoods, "unitinfo">) => unitinfo?.name ?? "";
export const orNone = (text: string | undefined) => text || "暂无";
