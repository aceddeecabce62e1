/** Written by the server into /config.js: one build serves every pair of keys. */
declare global {
  var SERVER_CONFIG: { app_key: string; app_secret: string } | undefined;
}

const origin = globalThis.location?.origin ?? "";

export const cfgApp = {
  env: import.meta.env?.MODE === "development" ? "dev" : "",
  name: "Zorvik",
  title: "Zorvik进销存",
  copyright: "© 2026 Zorvik",
} as const;

export const cfgRequest = {
  domain: `${origin}/api`,
  remoteDomain: `${origin}/api`,
  shareDomain: origin,
  /** Takes what is to be printed elsewhere. */
  socketIoServer: `${origin.replace(/^http/, "ws")}/api/socket`,
  /** For requests, uploads and downloads alike. */
  timeout: 60_000,
  get app_key() {
    return globalThis.SERVER_CONFIG?.app_key ?? "";
  },
  get app_secret() {
    return globalThis.SERVER_CONFIG?.app_secret ?? "";
  },
};

/** Shown with every shared link. */
export const shareConfig = { shareImage: `${origin}/static/images/logo.png` } as const;
/** The mini program whose pages shared cards open. */
export const miniProgramConfig = { id: "" } as const;

export const cfgConfig = { uploadImgMax: 9 } as const;

export const cfgUi = {
  colorPrimary: "#2e8fff",
  modalCalColor: "#999999",
  modalCfmColor: "#2e8fff",
  defaultHead: "/static/images/logo.png",
} as const;
