export interface Camera {
  stream: MediaStream;
  /** Only where the camera has a light. */
  light?: (on: boolean) => Promise<void>;
  close: () => void;
}

const cameras = () => globalThis.navigator?.mediaDevices as MediaDevices | undefined;

/** "prompt" until the person has decided. A page without cameras has nothing to ask for. */
export async function cameraPermission(): Promise<PermissionState> {
  if (!cameras()) return "denied";
  try {
    return (await navigator.permissions.query({ name: "camera" as PermissionName })).state;
  } catch {
    return "granted"; // a browser that does not tell asks by itself
  }
}

/** The camera at the back; undefined when there is none, or none for us. */
export async function openCamera(): Promise<Camera | undefined> {
  try {
    const video = { facingMode: "environment", width: { ideal: 1280 }, height: { ideal: 720 } };
    const stream = await cameras()?.getUserMedia({ video });
    const track = stream?.getVideoTracks()[0];
    if (!stream || !track) return undefined;
    const { torch } = (track.getCapabilities?.() ?? {}) as { torch?: boolean };
    const light = (on: boolean) => track.applyConstraints({ advanced: [{ torch: on } as MediaTrackConstraintSet] });
    return { stream, light: torch ? light : undefined, close: () => track.stop() };
  } catch {
    return undefined;
  }
}
