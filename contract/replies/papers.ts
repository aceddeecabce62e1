export interface PaperReplies {
  /** Whether a template is kept for such papers. */
  "/prints_new/isCanDown": "y" | "n";
  "/prints_new/getTplList": { list: { id: string; name: string }[] };
  /** Opens the page that prints a bill, once; it may lie at an address of its own. */
  "/socket_io/getPrintsRemoteStr": { str: string; remoteDomain?: string };
}
