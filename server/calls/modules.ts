import { billKinds, type PageModule } from "../../contract/bills";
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
export const moduleName = (segment: string) => segment.charAt(0).toLowerCase() + segment.slice(1);

/** Files are asked for by the name of a bill's screens, too: /reSale/getPdf is /re_sale/getPdf. */
const ofFiles = (module: string, verb: string) =>
  verb === "getPdf" && Object.hasOwn(billKinds, module) ? billKinds[module as PageModule].serverModule : module;

export const findVerb = (module: string, verb: string) => verbs.get(`${ofFiles(module, verb)}/${verb}`);
