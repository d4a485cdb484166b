import { mergeConfig, type Plugin } from 'vite';
import viteConfig from '../vite.config.ts';

/** The app with one more door, for what journeys need and no screen does. */
function pageOperations(): Plugin {
  return {
    name: 'page-operations',
    transformIndexHtml: {
      order: 'pre',
      handler: () => [
        {
          tag: 'script',
          attrs: { type: 'module' },
          // Loaded when a journey asks for it: until then the app runs as it does in production.
          children: "window.pageOperations = () => import('/src/testing/pageOperations.ts');",
          injectTo: 'body',
        },
      ],
    },
  };
}

export default mergeConfig(viteConfig, {
  root: '.',
  plugins: [pageOperations()],
  // In kB: what journeys ask of the page is one file, larger than any of the app.
  build: {
    chunkSizeWarningLimit: 700,
    rolldownOptions: { input: ['src/conversation/trust/gallery/index.html'] },
  },
});
