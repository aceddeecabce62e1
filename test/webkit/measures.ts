/** These functions run in the page of either browser: each holds all that it needs. */

declare const calls: { open: number };
declare const failures: string[];

/** Counts what is asked and not yet answered, and writes down what fails. */
export function watch() {
  const calls = { open: 0 };
  const failures: string[] = [];
  Object.assign(globalThis, { calls, failures });
  const ask = globalThis.fetch;
  globalThis.fetch = (...given) => {
    calls.open++;
    return ask(...given).finally(() => calls.open--);
  };
  const tell = console.error;
  console.error = (...told: unknown[]) => {
    failures.push(told.map(String).join(" "));
    tell(...told);
  };
  addEventListener("error", ({ message }) => failures.push(message));
  addEventListener("unhandledrejection", ({ reason }) => failures.push(String(reason)));
}

/** Closes what is open, opens one screen above the other, and waits until the last has all its answers and stands still. */
export async function show(links: string[]) {
  const top = () => document.querySelector(".layer:not(.below)")!;
  const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 30)));
  const readPlaces = () =>
    [...top().querySelectorAll("*")].map((element) => JSON.stringify(element.getBoundingClientRect())).join();

  /** What never comes is told as a fault of this screen, and the others have their turn. */
  async function until(isReached: () => boolean, missing: string) {
    const start = Date.now();
    while (!isReached()) {
      if (Date.now() - start > 60_000) return void failures.push(missing);
      await frame();
    }
  }
  async function open(link: string) {
    location.hash = link;
    // A screen that leads on to another one takes the address along.
    const isThere = () => location.hash.slice(1).split("?")[0] === top().getAttribute("data-address");
    await until(isThere, `${link} does not open`);
  }
  async function settle(link: string) {
    let before = "";
    let calm = 0;
    const isCalm = () => {
      const places = readPlaces();
      const isLoading = [...document.images].some(({ complete, loading }) => !complete && loading !== "lazy");
      calm = calls.open || isLoading || places !== before ? 0 : calm + 1;
      before = places;
      return calm > 5; // some screens begin something a tenth of a second after they have opened
    };
    await until(isCalm, `${link} does not come to rest`);
  }

  await open("/pages/nav/my"); // as a tab it closes all others, and it asks for nothing
  for (const link of links) {
    await open(link);
    await settle(link);
  }
}

export interface Part {
  name: string;
  left: number;
  width: number;
  height: number;
  /** Of its letters, where something is typed into it. */
  type?: number;
}

/** Sheets, rows, fields and pictures of the screen that is seen, and what has failed since the last one. */
export function measure() {
  const screen = document.querySelector(".layer:not(.below)")!;
  const kinds = ".sheet, .van-cell, [class$='-row'], [class*='-row '], input, textarea, img, svg, canvas";
  const parts = [...screen.querySelectorAll(kinds)]
    .filter((element) => element.getClientRects().length && !element.closest("button, .van-button"))
    .map((element): Part => {
      const { left, width, height } = element.getBoundingClientRect();
      const own = element.getAttribute("class") ?? "";
      const words = element.getAttribute("placeholder") ?? element.textContent.trim().slice(0, 12);
      const name = `${element.tagName.toLowerCase()}.${own.split(" ").join(".")} “${words}”`;
      const isTyped = element.matches("textarea, input:not([type=checkbox], [type=radio], [type=file])");
      return { name, left, width, height, ...(isTyped && { type: parseFloat(getComputedStyle(element).fontSize) }) };
    });
  return { address: screen.getAttribute("data-address"), parts, failures: failures.splice(0) };
}
export type Measured = ReturnType<typeof measure>;

/** How many points of two pictures differ clearly: the edges of letters are not always drawn alike. */
export async function countChanges(...pictures: string[]) {
  const [before, after] = await Promise.all(
    pictures.map(async (picture) => {
      const bytes = Uint8Array.from(atob(picture), (letter) => letter.charCodeAt(0));
      const bitmap = await createImageBitmap(new Blob([bytes], { type: "image/png" }));
      const canvas = Object.assign(document.createElement("canvas"), { width: bitmap.width, height: bitmap.height });
      const pen = canvas.getContext("2d")!;
      pen.drawImage(bitmap, 0, 0);
      return pen.getImageData(0, 0, bitmap.width, bitmap.height).data;
    }),
  );
  return before!.filter((light, place) => Math.abs(light - after![place]!) > 100).length;
}
