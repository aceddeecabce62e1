import { upgradeWebSocket } from "@hono/node-server";
import { WebSocketServer, type WebSocket } from "ws";

interface Connection {
  emit: (event: string, text: string) => void;
}
/** Made for each connection; hears its events. */
export type Listen = (connection: Connection) => (event: string, text: string) => void;

const HALF_MINUTE = 30_000;

/** Every event is a short text. A phone that went out of reach says no word: who leaves a ping unanswered is let go. */
export function sockets(): WebSocketServer {
  const server = new WebSocketServer({ noServer: true, maxPayload: 65_535 });
  const unanswered = new WeakSet<WebSocket>();
  const pinging = setInterval(() => {
    for (const socket of server.clients) {
      if (unanswered.has(socket)) {
        socket.terminate();
      } else {
        unanswered.add(socket);
        socket.once("pong", () => unanswered.delete(socket));
        socket.ping();
      }
    }
  }, HALF_MINUTE);
  server.once("close", () => clearInterval(pinging));
  return server;
}

/** Named events over a WebSocket. */
export const events = (listen: Listen) =>
  upgradeWebSocket(() => {
    let hear: ReturnType<Listen>;
    return {
      onOpen: (_, socket) => {
        hear = listen({ emit: (event, text) => socket.send(JSON.stringify([event, text])) });
      },
      onMessage({ data }, socket) {
        try {
          const [event, text] = JSON.parse(String(data)) as unknown[];
          hear(String(event), String(text));
        } catch {
          socket.close();
        }
      },
    };
  });
