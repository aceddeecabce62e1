import { saveFile } from "./files";
import { createOnce } from "./screens";

interface Common {
  provider: "weixin";
  scene: "WXSceneSession";
}
interface LinkShare extends Common {
  type: 0;
  href: string;
  title: string;
  summary: string;
  imageUrl: string;
}
interface PictureShare extends Common {
  type: 2;
  /** Here already: fetched only now, it would come after the tap. */
  picture: Blob;
}
interface CardShare extends Common {
  type: 5;
  title: string;
  miniProgram: { id: string; path: string; type: 0; webUrl: string };
  imageUrl?: string;
}
/** What goes into a chat. */
export type ShareRequest = LinkShare | PictureShare | CardShare;

/** "left": the person changed his mind, or the tap belonged to the one before. "copied": the link lies ready to be pasted. */
type Shared = "sent" | "copied" | "saved" | "left";

const isLeft = (error: unknown) => error instanceof DOMException && error.name === "AbortError";

/** Pages that came over plain http have no clipboard of their own. */
function copyText(text: string) {
  if (navigator.clipboard) return navigator.clipboard.writeText(text);
  const field = Object.assign(document.createElement("textarea"), { value: text });
  document.body.append(field);
  field.select();
  field.setSelectionRange(0, text.length); // on iPhones, "select" only puts the cursor there
  const isCopied = document.execCommand("copy");
  field.remove();
  return isCopied ? Promise.resolve() : Promise.reject(new Error("The link could not be copied"));
}

async function shareLink(title: string, text: string, url: string): Promise<Shared> {
  if (navigator.share) {
    try {
      await navigator.share({ title, text, url });
      return "sent";
    } catch (error) {
      if (isLeft(error)) return "left";
    }
  }
  await copyText(url);
  return "copied";
}

async function sharePicture(picture: Blob): Promise<Shared> {
  const file = new File([picture], `${Date.now()}.${picture.type.split("/")[1] ?? "png"}`, { type: picture.type });
  if (navigator.canShare?.({ files: [file] })) {
    try {
      await navigator.share({ files: [file] });
      return "sent";
    } catch (error) {
      if (isLeft(error)) return "left";
    }
  }
  saveFile(file, file.name);
  return "saved";
}

/** A browser offers what the phone can share with, or copies the link. A card travels as the page that it opens. */
function handOver(request: ShareRequest): Promise<Shared> {
  if (request.type === 0) return shareLink(request.title, request.summary, request.href);
  if (request.type === 2) return sharePicture(request.picture);
  return shareLink(request.title, "", request.miniProgram.webUrl);
}

/** By then a phone has opened its sheet, however slow it is. */
export const SHEET_OPENS = 3000;
/**
 * A phone refuses a second sheet while its first is open, so none is asked for. Some phones never tell that theirs was
 * closed; but an open one covers the page, so whoever taps there later has closed it.
 */
const once = createOnce(SHEET_OPENS);
export const share = async (request: ShareRequest): Promise<Shared> => (await once(() => handOver(request))) ?? "left";
