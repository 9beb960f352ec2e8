import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

/** The interface: one page for the desktop windows, the item-editor windows and the user's own browser. */
export default defineConfig({
  root: 'src/interface',
  // Served from several addresses, so every path in the page is relative.
  base: './',
  plugins: [react(), tailwindcss()],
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
