import { permissionTips } from "@/config/feedback";
import { cameraPermission } from "@/platform/camera";
import { readCodeFile } from "@/platform/codes";
import { isAndroid } from "@/platform/device";
import { pickFiles } from "@/platform/files";
import { createPlayer } from "@/platform/sound";
import { _cfm, _err, _suc, feedback } from "./feedback";

export const scanSucAudio = createPlayer("/static/audio/scanSuc.mp3", 1.25);
export const scanErrAudio = createPlayer("/static/audio/scanErr.mp3", 1.25);

export interface ScanOptions {
  /** Also says "识别成功". */
  okToast?: boolean;
  withSound?: boolean;
}

function tell(code: string | undefined, { okToast = false, withSound = true }: ScanOptions) {
  if (withSound) void (code ? scanSucAudio : scanErrAudio).play();
  if (!code) _err("未识别到条码信息");
  else if (okToast) _suc("识别成功");
  return code;
}

/** Scans at once. A browser has one scanner, which both values of `scanCodeMode` open. */
export async function _scanMain(options: ScanOptions = {}): Promise<string | undefined> {
  if (feedback.scan) return undefined; // a double tap
  const code = await new Promise<string | undefined>((done) => {
    feedback.scan = (found) => {
      feedback.scan = undefined;
      done(found);
    };
  });
  return tell(code, options);
}

/** The text of one barcode or QR code; undefined once the person has been told that there is none. */
export async function _scan(options?: ScanOptions): Promise<string | undefined> {
  const mustAsk = isAndroid() && (await cameraPermission()) === "prompt";
  if (mustAsk && !(await _cfm(permissionTips.camera))) return undefined;
  return _scanMain(options);
}

export async function _scanAlbum(options: ScanOptions = {}): Promise<string | undefined> {
  const [picture] = await pickFiles({ accept: "image/*" });
  return tell(picture && (await readCodeFile(picture)), options);
}
