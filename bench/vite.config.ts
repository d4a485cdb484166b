import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import viteConfig from '../vite.config.ts';

/** The pages of the benchmarks, built into the folder of a release whose files stay as they are. */
export default defineConfig({
  plugins: [react(), tailwindcss()],
  resolve: viteConfig.resolve,
  publicDir: false,
  build: {
    target: viteConfig.build?.target,
    emptyOutDir: false,
    rolldownOptions: { input: ['bench/index.html', 'bench/list.html'] },
  },
});
