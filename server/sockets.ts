import { createHash } from "node:crypto";
import type { EventEmitter } from "node:events";
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";

export interface Connection {
  emit: (event: string, text: string) => void;
}
/** Made for each connection; hears its events. */
export type Listen = (connection: Connection) => (event: string, text: string) => void;

/** Part of every handshake, as the protocol has it. */
const HANDSHAKE = "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
const [TEXT, CLOSE, PING, PONG] = [1, 8, 9, 10];
const MOST_BYTES = 65_535;

function frame(code: number, content: Buffer): Buffer {
  const { length } = content;
  const head = length < 126 ? [128 | code, length] : [128 | code, 126, length >> 8, length & 255];
  return Buffer.concat([Buffer.from(head), content]);
}

interface Frame {
  code: number;
  content: Buffer;
  /** Bytes that it takes. */
  size: number;
}
/** The first frame, once all of it is there. Throws at what no browser sends for a short text. */
function readFrame(bytes: Buffer): Frame | undefined {
  if (bytes.length < 2) return undefined;
  const [first, second] = [bytes[0]!, bytes[1]!];
  const short = second & 127;
  if (!(first & 128) || !(second & 128) || short === 127) throw new Error("Unexpected frame");
  const start = short === 126 ? 4 : 2;
  if (bytes.length < start + 4) return undefined;
  const length = short === 126 ? bytes.readUInt16BE(2) : short;
  const size = start + 4 + length;
  if (bytes.length < size) return undefined;
  const mask = bytes.subarray(start, start + 4);
  const content = Buffer.from(bytes.subarray(start + 4, size).map((byte, index) => byte ^ mask[index & 3]!));
  return { code: first & 15, content, size };
}

function serve(socket: Duplex, listen: Listen) {
  const send = (code: number, content: Buffer) => socket.writable && socket.write(frame(code, content));
  const hear = listen({ emit: (event, text) => send(TEXT, Buffer.from(JSON.stringify([event, text]))) });
  let waiting = Buffer.alloc(0);

  function take({ code, content }: Frame) {
    if (code === PING) send(PONG, content);
    else if (code === CLOSE) socket.end(frame(CLOSE, content));
    else if (code === TEXT) {
      const [event, text] = JSON.parse(content.toString("utf8")) as unknown[];
      hear(String(event), String(text));
    }
  }
  socket.on("error", () => socket.destroy());
  socket.on("data", (bytes: Buffer) => {
    try {
      waiting = Buffer.concat([waiting, bytes]);
      for (let next = readFrame(waiting); next; next = readFrame(waiting)) {
        waiting = waiting.subarray(next.size);
        take(next);
      }
      if (waiting.length > MOST_BYTES + 8) socket.destroy();
    } catch {
      socket.destroy();
    }
  });
}

/** Named events over WebSockets, at one path of the server. */
export function serveSockets(server: EventEmitter, path: string, listen: Listen) {
  const open = new Set<Duplex>();
  server.on("upgrade", (request: IncomingMessage, socket: Duplex, early: Buffer) => {
    const key = request.headers["sec-websocket-key"];
    if (request.url !== path || !key) return void socket.destroy();
    const accept = createHash("sha1")
      .update(key + HANDSHAKE)
      .digest("base64");
    const head = ["HTTP/1.1 101 Switching Protocols", "Upgrade: websocket", "Connection: Upgrade"];
    socket.write([...head, `Sec-WebSocket-Accept: ${accept}`, "", ""].join("\r\n"));
    open.add(socket);
    socket.on("close", () => open.delete(socket));
    if (early.length) socket.unshift(early);
    serve(socket, listen);
  });
  return { close: () => open.forEach((socket) => socket.destroy()) };
}
