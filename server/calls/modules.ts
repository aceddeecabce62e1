import type { Module, Verb } from "./call";

const files = import.meta.glob<Module>(["../modules/*.ts", "!../modules/*.test.ts"], {
  import: "default",
  eager: true,
});

const verbs = new Map<string, Verb>();
for (const [file, module] of Object.entries(files)) {
  const name = file.replace(/^.*\/(.*)\.ts$/, "$1");
  for (const [verb, access] of Object.entries(module)) {
    verbs.set(`${name}/${verb}`, access);
  }
}

/** /App/… and /app/… are one module, /Warehouse/… and /warehouse/… too. */
export const moduleName = (segment: string) => segment.charAt(0).toLowerCase() + segment.slice(1);

export const findVerb = (module: string, verb: string) => verbs.get(`${module}/${verb}`);
