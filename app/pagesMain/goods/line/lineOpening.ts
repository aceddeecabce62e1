import { useQuery } from "@/platform/screens";
import { getChooseInfo, moduleSubs, openedFor } from "@/trait";

/** What the list of lines told when it opened the editor. */
export function readOpening() {
  const { chooseModule: code = "", choosePerson: person = "", saleType = "", module = "", ...query } = useQuery();
  const isPackdisSource = openedFor();
  return {
    code,
    person,
    saleType,
    module,
    saleId: query.saleId ?? "",
    chooseType: getChooseInfo(code).chooseType,
    needChooseWare: query.needChooseWare === "1",
    isCopy: query.type === "copy",
    isPackdisSource,
    isPackdis: !!isPackdisSource,
    moduleSub: moduleSubs[isPackdisSource],
  };
}
export type Opening = ReturnType<typeof readOpening>;
