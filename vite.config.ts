import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** As the program itself does: only the place of the user's scripts may run code that is made at run time. */
const scriptPolicy: Plugin = {
  name: 'script-policy',
  configureServer({ middlewares }) {
    middlewares.use((request, response, next) => {
      if (request.url?.includes('/scriptWorker.ts?')) {
        // Here the worker comes in several files.
        const policy =
          "default-src 'none'; script-src 'self' 'unsafe-eval'; connect-src http://sorvanta.localhost/modules";
        response.setHeader('Content-Security-Policy', policy);
      }
      next();
    });
  },
};

/** The interface: one page for the desktop windows, the item-editor windows and the user's own browser. */
export default defineConfig({
  root: 'src/interface',
  // Served from several addresses, so every path in the page is relative.
  base: './',
  plugins: [react(), tailwindcss(), scriptPolicy],
  // Icons are on nearly every control, and the library's own take long to draw.
  resolve: {
    alias: {
      '../createLucideIcon.mjs': fileURLToPath(new URL('src/interface/ui/createLucideIcon.ts', import.meta.url)),
    },
  },
  worker: { format: 'es' },
  build: {
    outDir: '../../dist/build',
    emptyOutDir: true,
    // The page's policy allows no data: addresses.
    assetsInlineLimit: 0,
    target: 'es2023',
    chunkSizeWarningLimit: 5000,
    reportCompressedSize: false,
  },
  server: { host: '127.0.0.1', port: 3000, strictPort: true },
});
