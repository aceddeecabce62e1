import { constants } from "node:os";

/** The database tells a log that cannot grow as an "I/O error", with the system's number for it. */
const hasNumber = (error: Error) => "systemErrno" in error && error.systemErrno === constants.errno.ENOSPC;

/** Of the database or of a file. Only its message comes back from a reading thread. */
export const isDiskFull = (error: unknown) =>
  error instanceof Error && (/database or disk is full|ENOSPC/.test(error.message) || hasNumber(error));
