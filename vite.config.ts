import { join } from "node:path";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

const fromRoot = (path: string) => join(import.meta.dirname, path);

/** The page. Its addresses are relative, because the packaged program loads it from a file. */
export default defineConfig({
  root: fromRoot("src/ui"),
  base: "./",
  cacheDir: fromRoot(".cache/vite"),
  // Hot reload needs a window, which the thread that writes invoices does not have.
  plugins: [react({ refreshExclude: /\/(node_modules|\.cache|ui\/invoices)\// })],
  build: {
    emptyOutDir: true,
    target: "es2024",
    reportCompressedSize: false,
    license: true,
    // Everything is loaded from this machine's disk.
    chunkSizeWarningLimit: 2500,
    rolldownOptions: {
      // What the start needs comes as one file, not as two hundred.
      output: { codeSplitting: { groups: [{ name: "start", tags: ["$initial"] }] } },
    },
  },
});
