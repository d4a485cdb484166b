import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { configDefaults, defineConfig, mergeConfig } from 'vitest/config';
import { findChromium } from './scripts/chromium.ts';

const isRunOnce = process.argv.includes('run');

/**
 * Each page of a test loads hundreds of modules. The browser would ask for every one of them whether it has changed, which
 * on a busy machine takes longer than what is tested.
 */
function keepModules(): Plugin {
  return {
    name: 'keep-modules',
    configureServer({ middlewares }) {
      middlewares.use(({ url = '' }, response, next) => {
        if (isRunOnce && /^\/(src|node_modules|@fs|@id)\//.test(url)) {
          const setHeader = response.setHeader.bind(response);
          response.setHeader = (name, value) =>
            setHeader(name, value === 'no-cache' ? 'max-age=3600' : value);
        }
        next();
      });
    },
  };
}

process.env.OSMIRE_TEST_SERVER = '1';
// Builds leave the model on the device out; its tests need it.
process.env.VITE_LOCAL_AI = 'true';
const { default: viteConfig } = await import('./vite.config.ts');

export default mergeConfig(
  viteConfig,
  defineConfig({
    plugins: [keepModules()],
    // Found late, a dependency reloads the page in the middle of a test.
    optimizeDeps: {
      include: [
        '@noble/hashes/sha2.js',
        '@noble/post-quantum/ml-kem.js',
        '@wllama/wllama',
        'socket.io-client',
        'react-dom/client',
        'react/jsx-dev-runtime',
        'react-router',
        'lottie-web/build/player/lottie_light_canvas',
        'livekit-client',
        'livekit-client/e2ee-worker',
        'lucide-react',
        'marked',
        'uqr',
        'zustand/middleware',
        'zustand/react/shallow',
        'zustand/shallow',
        'zustand/vanilla',
        '@tanstack/react-query',
        'vitest-browser-react',
        'axe-core',
      ],
    },
    test: {
      include: ['src/**/*.test.{ts,tsx}', 'server/**/*.test.ts'],
      exclude: [...configDefaults.exclude, 'e2e/**'],
      setupFiles: ['src/testing/setup.ts'],
      testTimeout: 20_000,
      retry: process.env.CI ? 1 : 0,
      // A busy machine takes longer than the second that is the default.
      expect: { poll: { timeout: 10_000 } },
      browser: {
        enabled: true,
        headless: true,
        screenshotFailures: false,
        provider: playwright({
          launchOptions: {
            executablePath: findChromium(),
            args: [
              '--disable-background-networking',
              '--disable-component-update',
              '--disable-quic',
              // A camera and a microphone that need nobody's permission.
              '--use-fake-device-for-media-stream',
              '--use-fake-ui-for-media-stream',
            ],
          },
        }),
        instances: [{ browser: 'chromium' }],
      },
    },
  }),
);
