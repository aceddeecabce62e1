import { makeSignature } from "./call";

interface Header {
  app_key: string;
  timeStamp: number;
  token: string;
  /** From the login of this connection; the login itself has none. */
  ticket?: string;
}
/** What the phone and the printing server send one another beside the name of an event. */
export interface RemotePrintMessage {
  header: Header & { signature: string };
  body: Record<string, unknown>;
}

/** Header and body are signed as one record, in which the body's fields come first. */
export const signatureOf = (header: Header, body: Record<string, unknown>, secret: string) =>
  makeSignature({ ...header, ...body } as unknown as Record<string, string>, secret);
