import { readCode } from "@/platform/codes";

/** Reads what stands in the frame and a little around it: a code beside it is not meant. */
export async function readVideo(video: HTMLVideoElement, frame: HTMLElement): Promise<string | undefined> {
  const { videoWidth, videoHeight } = video;
  if (!videoWidth) return undefined;
  const shown = video.getBoundingClientRect();
  const aim = frame.getBoundingClientRect();
  // The picture covers its box and is cut at two sides.
  const scale = Math.max(shown.width / videoWidth, shown.height / videoHeight);
  const side = Math.min((aim.width / scale) * 1.15, videoWidth, videoHeight);
  const at = (middle: number, box: number, length: number) =>
    Math.min(Math.max(0, length / 2 + (middle - box) / scale - side / 2), length - side);
  return readCode(video, {
    x: at(aim.left + aim.width / 2, shown.left + shown.width / 2, videoWidth),
    y: at(aim.top + aim.height / 2, shown.top + shown.height / 2, videoHeight),
    width: side,
    height: side,
  });
}
