interface FileWish {
  /** As an input's `accept`: "image/*", ".xlsx". */
  accept: string;
  multiple?: boolean;
}

/** The phone asks for files, with its camera on offer for pictures; none when the person changes his mind. */
export function pickFiles({ accept, multiple = false }: FileWish): Promise<File[]> {
  const input = Object.assign(document.createElement("input"), { type: "file", accept, multiple, hidden: true });
  document.body.append(input); // iPhones tell nothing of a choice made outside the page
  return new Promise<File[]>((done) => {
    input.addEventListener("change", () => done([...(input.files ?? [])]));
    input.addEventListener("cancel", () => done([]));
    input.click();
  }).finally(() => input.remove());
}

/** The browser puts the file where it keeps what was downloaded. */
export function saveFile(file: Blob, name: string) {
  const href = URL.createObjectURL(file);
  Object.assign(document.createElement("a"), { href, download: name }).click();
  setTimeout(() => URL.revokeObjectURL(href), 60_000);
}
