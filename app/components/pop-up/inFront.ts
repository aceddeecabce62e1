import { useId, watchPostEffect } from "vue";
import { bringForward } from "./background";

/** Brings a popup, dialog or sheet of the library forward while it is shown. Gives what its tag binds, to be found by. */
export function useInFront(isShown: () => boolean): { id: string } {
  const id = useId();
  watchPostEffect((onCleanup) => {
    const popup = isShown() && document.getElementById(id);
    if (popup) onCleanup(bringForward(popup));
  });
  return { id };
}
