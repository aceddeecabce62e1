import { useQuery } from "@/platform/screens";
import { getChooseInfo, seeHandBack } from "@/trait";

/** What the list of lines told when it opened the editor. */
export function readOpening() {
  const { chooseModule: code = "", choosePerson: person = "", saleType = "", module = "", ...query } = useQuery();
  const isPackdisSource = String(seeHandBack("isPackdisSource") || "");
  return {
    code,
    person,
    saleType,
    module,
    chooseType: getChooseInfo(code).chooseType,
    needChooseWare: query.needChooseWare === "1",
    isCopy: query.type === "copy",
    /** Of an assembly bill: "1" for the goods it uses up, "2" for those it makes. */
    isPackdisSource,
    isPackdis: ["1", "2"].includes(isPackdisSource),
    moduleSub: String(seeHandBack("moduleSub") || ""),
  };
}
export type Opening = ReturnType<typeof readOpening>;
