import { isDiskFull } from "./fullDisk";

/** Something the person who starts the server can mend; told in one sentence. */
export class StartError extends Error {}

/** What he reads of any error: whole, where he cannot mend it. */
export function told(error: unknown): unknown {
  if (error instanceof StartError) return error.message;
  if (isDiskFull(error)) return "The disk of the data folder is full: free some space; what was saved is kept.";
  return error;
}
