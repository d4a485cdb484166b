import { defineConfig } from 'vite';
import viteConfig from '../vite.config.ts';

/** The page of the benchmarks, built into the folder of a release whose files stay as they are. */
export default defineConfig({
  resolve: viteConfig.resolve,
  publicDir: false,
  build: {
    target: viteConfig.build?.target,
    emptyOutDir: false,
    rolldownOptions: { input: 'bench/index.html' },
  },
});
