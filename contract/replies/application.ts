/** A newer version of the application. */
export interface Offer {
  /** "wgt": a package of resources; anything else: a link for the browser. */
  type: string;
  info: { link: string; note: string; version: string };
}
type NewerVersion = { isNeedUpdate: 0 } | ({ isNeedUpdate: 1 } & Offer);

export interface ApplicationReplies extends Record<`/${"app" | "App"}/checkUpdate`, NewerVersion> {
  /** HTML in base64. */
  "/app/getArticle": { content: string };
  /** Whether a form of this user was stored under that `key`, its `save_key`. */
  "/app/isStored": { isStored: boolean };
  /** Where the picture is kept. */
  "/uploads/image": { filePath: string };
}
