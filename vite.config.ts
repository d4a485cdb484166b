import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { shippedNotices } from './scripts/noticesPlugin.ts';
import { screenFiles } from './scripts/screenFiles.ts';
import { scriptPolicy } from './scripts/scriptPolicyPlugin.ts';
import { serviceWorker } from './scripts/serviceWorkerPlugin.ts';
import { localServer } from './server/plugin.ts';

export default defineConfig({
  plugins: [
    react(),
    tailwindcss(),
    scriptPolicy(),
    shippedNotices(),
    serviceWorker(),
    localServer({ forTests: process.env.OSMIRE_TEST_SERVER === '1' }),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  server: { port: 5173 },
  build: {
    // The oldest browsers that docs/architecture.md names.
    target: ['es2023', 'chrome111', 'firefox128', 'safari16.4'],
    sourcemap: false,
    // In kB. The kit of the media server has 561, and loads with the first room.
    chunkSizeWarningLimit: 600,
    license: { fileName: 'licenses.md' },
    rolldownOptions: {
      input: ['index.html', 'native-signup-verify.html'],
      output: {
        codeSplitting: {
          groups: [
            { name: 'react', test: /node_modules\/(react|react-dom|scheduler)\// },
            // Each icon that two screens share would be a request of its own, smaller than its headers.
            { name: 'icons', test: /lucide-react/, minShareCount: 2 },
            { name: 'basics', test: /src\/(lib|contract|i18n)\/[^/]*$/, minShareCount: 7 },
            ...screenFiles,
            // All that a request to AI takes: what hides the names comes with what sends the words.
            { name: 'askAi', test: /src\/ai\/(aiClient|redaction|privacy\/)/ },
          ],
        },
      },
    },
  },
});
