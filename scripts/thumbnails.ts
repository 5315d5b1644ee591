import { createServer, createServerModuleRunner } from "vite";

// The themes are JSX with bundled fonts, so they are loaded through Vite.
const vite = await createServer({
  configFile: false,
  server: { middlewareMode: true, ws: false, watch: null },
  optimizeDeps: { noDiscovery: true },
});
try {
  const runner = createServerModuleRunner(vite.environments.ssr, { hmr: false });
  const { drawThumbnails } = await runner.import<typeof import("#testing/invoices/drawThumbnails.ts")>(
    "/src/testing/invoices/drawThumbnails.ts",
  );
  await drawThumbnails();
} finally {
  await vite.close();
}
