import subsetFont from "subset-font";
import type { Plugin, Rolldown } from "vite";

/** Names that the code has in quotes, whole or as the beginning of one that is put together. */
function iconsOf(bundle: Rolldown.OutputBundle) {
  const words = new Set<string>();
  const beginnings = new Set<string>();
  for (const file of Object.values(bundle)) {
    if (file.type !== "chunk") continue;
    for (const [, word, end] of file.code.matchAll(/["'`]([a-z][a-z0-9-]*)(["'`]|\$\{)/g))
      (end === "${" ? beginnings : words).add(word!);
  }
  return (icon: string) => words.has(icon) || [...beginnings].some((beginning) => icon.startsWith(beginning));
}

const FONT_RULE = /@font-face\{[^}]*url\("?data:font\/woff2;[^,]*,([^)"]+)[^}]*\}/;

/**
 * The icon font leaves the style: the first screen is drawn while it is on its way. Of its 250 icons only those go
 * along that some screen draws. The page names the font, as a style keeps its name when just the icons change.
 */
function iconFont(): Plugin {
  let url = "";
  return {
    name: "icon-font",
    apply: "build",
    async generateBundle(_options, bundle) {
      const isDrawn = iconsOf(bundle);
      for (const file of Object.values(bundle)) {
        if (file.type !== "asset" || !file.fileName.endsWith(".css")) continue;
        const style = String(file.source);
        const [rule, font] = FONT_RULE.exec(style) ?? [];
        if (!rule || !font) continue;
        const icons = [...style.matchAll(/\.van-icon-([a-z0-9-]+):before\{content:"(.)"\}/gu)];
        const signs = icons.filter(([, icon]) => isDrawn(icon!)).map(([, , sign]) => sign);
        const source = await subsetFont(Buffer.from(font, "base64"), signs.join(""), { targetFormat: "woff2" });
        url = `/${this.getFileName(this.emitFile({ type: "asset", name: "icons.woff2", source }))}`;
        file.source = style.replace(rule, "");
      }
    },
    transformIndexHtml: {
      order: "post",
      handler: () => [
        {
          tag: "style",
          children: `@font-face{font-family:vant-icon;src:url(${url}) format("woff2")}`,
          injectTo: "head",
        },
      ],
    },
  };
}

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

export const firstLoad = [iconFont(), packagesInPage];
