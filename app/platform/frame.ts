/** After what has changed is drawn: for what no eye waits for. */
export const afterFrame = (step: () => void) => void requestAnimationFrame(() => setTimeout(step));
export const drawn = () => new Promise<void>(afterFrame);
