/** Text that the phone's launcher hands over with a shortcut. */
type Listener = (given: string) => void;

const NAME = "shortcut";

function argumentsOf(address: string | URL): string | undefined {
  const type = new URL(address, location.href).searchParams.get(NAME);
  return type === null ? undefined : JSON.stringify({ type });
}

/** Browsers of installed applications that bring the running one to the front instead of starting another. */
interface LaunchQueue {
  setConsumer: (consumer: (launch: { targetURL?: string }) => void) => void;
}

/** Hears of the shortcut that started the application, and of each later one. An ordinary start tells nothing. */
export function onShortcut(listener: Listener) {
  const first = argumentsOf(location.href);
  if (first !== undefined) {
    // Said once: a reload is no new launch.
    const rest = new URL(location.href);
    rest.searchParams.delete(NAME);
    history.replaceState(history.state, "", rest);
    listener(first);
  }
  let isFirst = first !== undefined;
  const { launchQueue } = window as { launchQueue?: LaunchQueue };
  launchQueue?.setConsumer(({ targetURL }) => {
    const given = targetURL === undefined ? undefined : argumentsOf(targetURL);
    if (given !== undefined && !isFirst) listener(given);
    isFirst = false;
  });
}
