import { billKinds, isBillKind } from "../../contract/bills";
import type { Module } from "./call";
import { verbs } from "./verbs";

const files = import.meta.glob<Module>(["../modules/*.ts", "!../modules/*.test.ts"], {
  import: "default",
  eager: true,
});

for (const [file, module] of Object.entries(files)) {
  const name = file.replace(/^.*\/(.*)\.ts$/, "$1");
  for (const [verb, access] of Object.entries(module)) {
    verbs.set(`${name}/${verb}`, access);
  }
}

/** /App/… and /app/… are one module, /Warehouse/… and /warehouse/… too. */
const moduleName = (segment: string) => segment.charAt(0).toLowerCase() + segment.slice(1);

/** Files are asked for by the name of a bill's screens, too: /reSale/getPdf is /re_sale/getPdf. */
const ofFiles = (module: string, verb: string) =>
  verb === "getPdf" && isBillKind(module) ? billKinds[module].serverModule : module;

/** What is asked for by an address: "/sale/lists". */
export function verbAt(path: string) {
  const [, segment = "", ...rest] = path.split("/");
  const module = moduleName(segment);
  const name = rest.join("/");
  return { module, name, verb: findVerb(module, name) };
}

export const findVerb = (module: string, verb: string) => verbs.get(`${ofFiles(module, verb)}/${verb}`);
