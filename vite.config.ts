import { fileURLToPath } from "node:url";
import vue from "@vitejs/plugin-vue";
import { defineConfig } from "vite";

const server = process.env.SERVER ?? "http://127.0.0.1:8080";

export default defineConfig({
  plugins: [vue()],
  publicDir: "app/public",
  resolve: {
    alias: {
      "@": fileURLToPath(new URL("./app", import.meta.url)),
      "@contract": fileURLToPath(new URL("./contract", import.meta.url)),
    },
  },
  server: { proxy: { "/api": server, "/files": server, "/config.js": server } },
  build: {
    target: "es2022",
    outDir: "dist/app",
    rolldownOptions: {
      output: {
        codeSplitting: {
          // What every screen needs comes first, so that no package of screens swallows a part of it.
          groups: [
            { name: "vendor", test: /node_modules[\\/](@vue|vue|vant|@vant|big\.js|js-md5|dayjs)[\\/]/, priority: 3 },
            { name: "shared", test: /[\\/](contract|app[\\/](config|platform|trait|components))[\\/]/, priority: 2 },
            { name: "login", test: /app[\\/]pagesBase[\\/]login[\\/]/, priority: 1 },
            { name: (id: string) => /[\\/]app[\\/](pages[A-Za-z]*)[\\/]/.exec(id)?.[1] ?? null },
          ],
        },
      },
    },
  },
});
