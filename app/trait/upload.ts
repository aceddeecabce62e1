import type { ServerReply } from "@contract/call";
import { MOST_PICTURE_BYTES } from "@contract/picture";
import type { Replies } from "@contract/replies";
import { postForm } from "@/platform/network";
import { shrinkPicture } from "@/platform/pictures";
import { createApiLink, perfectDataObject, type Params } from "./request";
import { getToken } from "./storage";

const FULL_EDGE = 1600;
/** Three times the 80 px at which pictures stand in lists. */
const THUMB_EDGE = 240;

/** Dots across the widest paper of a receipt printer. */
const PAPER_EDGE = 816;

const FAILED = { fault: "上传失败请稍后重试" };

interface UploadOptions {
  link?: string;
  /** What the picture belongs to: "goods", "sale" … */
  path: string;
  params?: Params;
  /** Sends the picture as it was taken. */
  original?: boolean;
  /** For receipts: the server reads its dots, and knows PNG only. */
  forPaper?: boolean;
}

/** Where the server keeps the picture, or what went wrong. */
export type Uploaded = { address: string; fault?: undefined } | { fault: string };

export async function uploadPicture(
  picture: Blob,
  { link = "/uploads/image", path, params = {}, original = false, forPaper = false }: UploadOptions,
): Promise<Uploaded> {
  try {
    const shrunk = forPaper
      ? await shrinkPicture(picture, PAPER_EDGE, "image/png")
      : !original && (await shrinkPicture(picture, FULL_EDGE));
    const full = shrunk || picture;
    if (full.size > MOST_PICTURE_BYTES) return { fault: "图片不能超过10M" };
    const thumb = await shrinkPicture(full, THUMB_EDGE);

    const signed = perfectDataObject(link, { ...params, token: getToken(), path });
    const form = new FormData();
    for (const [name, value] of Object.entries(signed.dataObject)) form.set(name, value);
    form.set("file", full, "picture");
    if (thumb) form.set("thumb", thumb, "thumb");

    const reply = (await postForm(createApiLink(signed.link), form)) as ServerReply | null;
    const address = (reply?.info as Replies["/uploads/image"] | undefined)?.filePath;
    if (reply?.state === "success" && address) return { address };
    const fault = reply?.info ?? reply?.msg;
    return typeof fault === "string" && fault ? { fault } : FAILED;
  } catch {
    return FAILED;
  }
}
