import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** The kit page: every control in every state, to look at and to test. `npm run kit` opens it. */
export default defineConfig({
  root: 'src/interface/kit',
  base: './',
  plugins: [react(), tailwindcss(), contentPolicy()],
  build: {
    outDir: '../../../dist/kit',
    emptyOutDir: true,
    target: 'es2023',
    // The page's policy allows no data addresses for fonts.
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 5000,
    reportCompressedSize: false,
    rolldownOptions: { input: fileURLToPath(new URL('src/interface/kit/kit.html', import.meta.url)) },
  },
  server: { host: '127.0.0.1', port: 3001, open: '/kit.html' },
});

/** The policy of the built page. The development server needs inline scripts of its own and goes without. */
function contentPolicy(): Plugin {
  const policy =
    "default-src 'none'; script-src 'self'; worker-src 'self'; style-src 'self' 'unsafe-inline'; font-src 'self'; img-src 'self' data:; connect-src 'self'";
  return {
    name: 'content-policy',
    apply: 'build',
    transformIndexHtml: () => [
      { tag: 'meta', attrs: { 'http-equiv': 'Content-Security-Policy', content: policy }, injectTo: 'head-prepend' },
    ],
  };
}
