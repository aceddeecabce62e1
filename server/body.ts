import type { IncomingMessage } from "node:http";
import { finished, pipeline } from "node:stream/promises";
import { createGunzip } from "node:zlib";
import { malformed } from "./requestFields";
import { Refusal } from "./refusal";

/** Of a sender who is not signed in, no more is ever held. */
const MOST_OF_ANYBODY = 2 * 1024 * 1024;

interface Limits {
  /** For this call, packed and unpacked; an ordinary one has no more than anybody may send. */
  most?: number;
  /** Throws unless a user's login is found in the beginning of his body. */
  demandUser: (beginning: Buffer) => void;
}

/** Reads a posted body piece by piece and unpacks it. */
export async function readBody(incoming: IncomingMessage, limits: Limits): Promise<Buffer> {
  try {
    return await hold(incoming, limits);
  } catch (error) {
    await passOver(incoming);
    throw incoming.errored ? malformed() : error; // a lost connection is no fault of the server
  }
}

async function hold(incoming: IncomingMessage, { most = MOST_OF_ANYBODY, demandUser }: Limits) {
  let held = Buffer.alloc(0);
  let size = 0;
  let isOfUser = false;

  function demandRoom(needed: number) {
    if (needed > most) throw new Refusal("提交的内容过大");
    if (needed <= MOST_OF_ANYBODY || isOfUser) return;
    demandUser(held.subarray(0, size));
    isOfUser = true;
  }

  async function* received() {
    let length = 0;
    // Destroyed, it would take the connection with it before the reply is sent.
    for await (const piece of incoming.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
      length += piece.length;
      demandRoom(length);
      yield piece;
    }
  }

  /** Copied, because a million tiny pieces would take far more than their bytes. */
  async function join(pieces: AsyncIterable<Buffer>) {
    for await (const piece of pieces) {
      const needed = size + piece.length;
      demandRoom(needed);
      if (needed > held.length) {
        const larger = Buffer.alloc(Math.min(most, Math.max(needed, 2 * held.length)));
        held.copy(larger, 0, 0, size);
        held = larger;
      }
      piece.copy(held, size);
      size = needed;
    }
  }

  if (incoming.headers["content-encoding"] === "gzip") {
    await pipeline(received, createGunzip(), join).catch((error: unknown) => {
      throw error instanceof Refusal ? error : malformed();
    });
  } else {
    await join(received());
  }
  return held.subarray(0, size);
}

/** A browser surely reads a reply only when it could send all: a short rest, as of a packed form, is let through. */
async function passOver(incoming: IncomingMessage) {
  const isShort = Number(incoming.headers["content-length"]) <= MOST_OF_ANYBODY;
  if (isShort) await finished(incoming.resume()).catch(() => {}); // who has gone needs no reply
}
