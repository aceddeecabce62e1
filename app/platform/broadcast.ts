/**
 * Messages that other programs of an Android phone send to all: a handheld scanner tells its codes so.
 * In a browser `emitBroadcast` plays the sender; from its console:
 * dispatchEvent(new CustomEvent("broadcast", { detail: { action: "…", extras: { … } } }))
 */
type Extras = Partial<Record<string, string>>;

const BROADCAST = "broadcast";

export const emitBroadcast = (action: string, extras: Extras) =>
  void dispatchEvent(new CustomEvent(BROADCAST, { detail: { action, extras } }));

/** Hears one action until the returned function is called. */
export function receiveBroadcasts(action: string, receive: (extras: Extras) => void): () => void {
  const hear = (event: Event) => {
    const { detail } = event as CustomEvent<{ action: string; extras: Extras }>;
    if (detail.action === action) receive(detail.extras);
  };
  addEventListener(BROADCAST, hear);
  return () => removeEventListener(BROADCAST, hear);
}
