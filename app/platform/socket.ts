/**
 * Keeps a WebSocket to one address open and hands its messages on as named texts. Each attempt
 * reports its start; one that opens reports connect, and reconnect just before it if it was not
 * the first. When a connection breaks or an attempt fails, a timer starts the next one.
 */
export type SocketReport = "connecting" | "connect" | "disconnect" | "reconnecting" | "reconnect";

export interface EventSocket {
  isConnected: () => boolean;
  emit: (event: string, text: string) => void;
  close: () => void;
}
interface Listener {
  report: (what: SocketReport) => void;
  receive: (event: string, text: string) => void;
}

const FIRST_PAUSE = 1000;
const LONGEST_PAUSE = 30_000;

/** Named events over a WebSocket, which is opened again whenever it breaks. */
export function openSocket(address: string, { report, receive }: Listener): EventSocket {
  let socket: WebSocket;
  let isClosed = false;
  let wasOpen = false;
  let pause = FIRST_PAUSE;
  let timer: ReturnType<typeof setTimeout>;

  function open(what: "connecting" | "reconnecting") {
    report(what);
    socket = new WebSocket(address);
    socket.onopen = () => {
      if (isClosed) return;
      pause = FIRST_PAUSE;
      if (what === "reconnecting") report("reconnect");
      wasOpen = true;
      report("connect");
    };
    socket.onmessage = ({ data }) => {
      if (isClosed) return;
      const [event, text] = JSON.parse(String(data)) as [string, string];
      receive(event, text);
    };
    socket.onclose = () => {
      if (isClosed) return;
      // Attempts that fail in a row stay silent here, since only what was open can be lost.
      if (wasOpen) report("disconnect");
      wasOpen = false;
      timer = setTimeout(() => open("reconnecting"), pause);
      // The pauses run 1, 2, 4, 8, 16 and then 30 seconds, until an attempt opens.
      pause = Math.min(2 * pause, LONGEST_PAUSE);
    };
  }
  open("connecting");
  return {
    isConnected: () => socket.readyState === 1,
    emit: (event, text) => socket.send(JSON.stringify([event, text])),
    close() {
      // Set first, because the close event arrives later and would otherwise start another
      // attempt.
      isClosed = true;
      clearTimeout(timer);
      socket.close();
    },
  };
}
