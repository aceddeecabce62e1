import type { Plugin, Rolldown } from "vite";

/** The icon font leaves the style: the first screen is drawn while it is on its way. */
const fontAsFile: Plugin = {
  name: "font-as-file",
  apply: "build",
  generateBundle(_options, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.type !== "asset" || !file.fileName.endsWith(".css")) continue;
      file.source = String(file.source)
        .replace(/url\("?data:font\/woff2;[^,]*,([^)"]+)"?\)/g, (_url, base64: string) => {
          const source = Buffer.from(base64, "base64");
          return `url(/${this.getFileName(this.emitFile({ type: "asset", name: "icons.woff2", source }))})`;
        })
        // The library names a copy on a foreign server, too.
        .replace(/,\s*url\("?\/\/[^)]*\)\s*format\("?woff"?\)/g, "");
    }
  },
};

/** Written into the page: the files of each package of screens, and the one that this start needs, asked for at once. */
const startScript = (packages: Record<string, string[]>) => `
  window.PACKAGES = ${JSON.stringify(packages)};
  {
    const address = localStorage.getItem("token") ? location.hash.slice(1) || "/pages/index/index" : "/pagesBase/login/index";
    const part = Object.keys(PACKAGES).find((folder) => address.startsWith(folder));
    for (const href of PACKAGES[part] ?? []) {
      const link = href.endsWith(".css") ? { rel: "preload", as: "style", href } : { rel: "modulepreload", href };
      document.head.append(Object.assign(document.createElement("link"), { crossOrigin: "", ...link }));
    }
  }`;

const packagesInPage: Plugin = {
  name: "packages-in-page",
  apply: "build",
  transformIndexHtml: {
    order: "post",
    handler(_html, { bundle = {}, chunk: entry }) {
      const filesOf = (name: string, seen = new Set<string>()) => {
        const chunk = bundle[name] as Rolldown.OutputChunk | undefined;
        if (chunk?.type !== "chunk" || seen.has(name)) return seen;
        seen.add(name);
        chunk.viteMetadata?.importedCss.forEach((file) => seen.add(file));
        chunk.imports.forEach((file) => filesOf(file, seen));
        return seen;
      };
      const started = filesOf(entry?.fileName ?? "");
      const packages = Object.values(bundle).flatMap((chunk) => {
        if (chunk.type !== "chunk" || !/^(pages|login)/.test(chunk.name)) return [];
        const folder = chunk.name === "login" ? "/pagesBase/login/" : `/${chunk.name}/`;
        const files = [...filesOf(chunk.fileName)].filter((file) => !started.has(file)).map((file) => `/${file}`);
        return [[folder, files] as const];
      });
      // The inner folder first: it is the one that counts.
      const inOrder = packages.toSorted(([a], [b]) => b.length - a.length);
      return [{ tag: "script", children: startScript(Object.fromEntries(inOrder)), injectTo: "head" }];
    },
  },
};

export const firstLoad = [fontAsFile, packagesInPage];
