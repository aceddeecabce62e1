import type { CountedCode } from "@contract/replies/counts";
import type { StocktakeLine } from "@contract/stocktake";
import { shallowRef, type ShallowRef } from "vue";
import { usePdaScan } from "@/components/the-pda-scan/pdaScan";
import { cfgUiFeedback } from "@/config/feedback";
import {
  _err,
  _suc,
  getInfo,
  keepPart,
  type Placed,
  scanErrAudio,
  scanSucAudio,
  takeBack,
  type Taken,
  useScanning,
} from "@/trait";
import { MATCHED, readEntries, storeScanned, storeScannedSerials } from "./caches";
import { countCode, setPieces } from "./counts";

interface Count {
  lines: ShallowRef<StocktakeLine[]>;
  mayScan: () => boolean;
  edit: (line: StocktakeLine) => void;
}

/** Each scanned code is one more of its goods, or a serial number that lies there. */
export function useCountScan(bill: Placed, { lines, mayScan, edit }: Count) {
  /** Answers by code; one whose line has left the count was never scanned. */
  const memory = new Map<string, CountedCode>();
  /** After a reload, too, the next scan adds to what was counted. */
  const seen = keepPart("seen", shallowRef<readonly string[]>([]));

  async function find(code: string): Promise<CountedCode | undefined> {
    const known = memory.get(code);
    if (known && lines.value.some(({ mid }) => mid === known.data.mid)) return known;
    const query = { code, warehouse: bill.formData.warehouse };
    const options = { loading: "处理中...", errText: cfgUiFeedback.errScanTips };
    const reply = await getInfo("/goods/pdByCode", query, options);
    if (!reply) void scanErrAudio.play();
    return reply?.info;
  }

  /** The line with one serial number more; undefined once the user knows why there is none. */
  function countSerial(known: StocktakeLine | undefined, { data }: CountedCode, code: string) {
    const unitId = data.multi_unit_info.at(-1)?.id ?? data.unitinfo?.id ?? "";
    const theId = `${data.mid}-${unitId}`;
    const before = readEntries().serials.find((entry) => entry.theId === theId);
    const codes = before?.checkedList ?? [];
    if (codes.includes(code)) {
      void scanErrAudio.play();
      return void _err("串码已存在请勿重复扫描");
    }
    const checkedList = [...codes, code];
    const entry = { ...before, theId, mid: data.mid, unitId, zmNums: data.zmNums, checkedList };
    const count = { sjNums: checkedList.length, checkedNums: checkedList.length };
    if (!storeScannedSerials({ ...entry, ...count })) return undefined;
    return { ...setPieces(known ?? data, checkedList.length), checked: "true" as const };
  }

  function put(line: StocktakeLine) {
    const isKnown = lines.value.some(({ mid }) => mid === line.mid);
    lines.value = isKnown ? lines.value.map((of) => (of.mid === line.mid ? line : of)) : [...lines.value, line];
    storeScanned(line, lines.value);
  }

  function take(found: CountedCode, code: string): Taken {
    const known = lines.value.find(({ mid }) => mid === found.data.mid);
    const isFirst = !known || !seen.value.includes(code);
    const line = found.by === "code" ? countCode(known, found, isFirst) : countSerial(known, found, code);
    if (!line) return "refused";
    if (!seen.value.includes(code)) seen.value = [...seen.value, code];
    memory.set(code, found);
    put(line);
    void scanSucAudio.play();
    if (Number(found.toEdit) === 1) {
      edit(line);
      return "elsewhere";
    }
    _suc(`${line.name} ${line.sjNumsStr}`);
    return "added";
  }

  const { scanCode, scanCodeMain } = useScanning<CountedCode>(bill, "warehouse", {
    mayScan,
    find,
    take,
    sounds: { withSound: false },
  });
  usePdaScan((code) => void scanCodeMain(code, false));
  return {
    scanCode,
    /** A quick count has replaced the lines: its codes count on from there. */
    takeMatched: () => {
      seen.value = takeBack(MATCHED) ?? seen.value;
    },
  };
}
