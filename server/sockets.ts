import { upgradeWebSocket } from "@hono/node-server";
import { WebSocketServer } from "ws";

interface Connection {
  emit: (event: string, text: string) => void;
}
/** Made for each connection; hears its events. */
export type Listen = (connection: Connection) => (event: string, text: string) => void;

/** Every event is a short text. */
export const sockets = () => new WebSocketServer({ noServer: true, maxPayload: 65_535 });

/** Named events over a WebSocket. */
export const events = (listen: Listen) =>
  upgradeWebSocket(() => {
    let hear: ReturnType<Listen>;
    return {
      onOpen: (_, socket) =>
        void (hear = listen({ emit: (event, text) => socket.send(JSON.stringify([event, text])) })),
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
