import { home, type Address } from "./pages";

/** nt push · rt replace · rl close everything and open it alone · st switch to a tab */
export type JumpMode = "nt" | "rt" | "rl" | "st";

export const authRoutes: Record<"notLogin" | "login", { method: JumpMode; page: Address }> = {
  notLogin: { method: "rl", page: "/pagesBase/login/index" },
  login: { method: "st", page: home },
};

export const navigationDelayCfg = { delay: 1000 } as const;
