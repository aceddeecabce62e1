export interface FileWish {
  /** As an input's `accept`: "image/*", ".xlsx". */
  accept: string;
  multiple?: boolean;
}

/** The phone asks for files, with its camera on offer for pictures; none when the person changes his mind. */
export function pickFiles({ accept, multiple = false }: FileWish): Promise<File[]> {
  const input = Object.assign(document.createElement("input"), { type: "file", accept, multiple });
  return new Promise((done) => {
    input.addEventListener("change", () => done([...(input.files ?? [])]));
    input.addEventListener("cancel", () => done([]));
    input.click();
  });
}
