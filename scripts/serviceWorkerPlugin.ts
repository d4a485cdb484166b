import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { build, type Plugin, type ResolvedConfig } from 'vite';
import { findStaffFiles } from './staffCode.ts';

/** Everything that a page of this release may load, so that a change anywhere makes another release. */
function hashRelease(html: string, publicFolder: string): string {
  const hash = createHash('sha256').update(html);
  const files = readdirSync(publicFolder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));
  for (const file of files.sort()) hash.update(readFileSync(file));
  return hash.digest('hex').slice(0, 12);
}

/**
 * Builds `/sw.js`, and names in the page of the app what its worker has to store: also the scripts that are
 * loaded later, or the app could not go on without network, nor in a tab that outlives its release. What only staff
 * load is stored when they do: it has no business on anybody else's device.
 */
export function serviceWorker(): Plugin {
  let config: ResolvedConfig;
  let release = '';
  return {
    name: 'osmire-service-worker',
    apply: 'build',
    configResolved: (resolved) => {
      config = resolved;
    },
    transformIndexHtml: {
      order: 'post',
      handler(html, { path, bundle = {} }) {
        if (path !== '/index.html') return;
        const later = Object.keys(bundle)
          .filter((file) => /\.(js|css)$/.test(file) && !html.includes(file))
          .sort();
        release = hashRelease(html + later.join(), config.publicDir);
        const staffFiles = findStaffFiles(bundle);
        const stored = later
          .filter((file) => !staffFiles.has(file))
          .map((file) => ({ tag: 'link', attrs: { rel: 'stored', href: `/${file}` } }));
        const injectTo = 'head';
        return [
          { tag: 'meta', attrs: { name: 'release', content: release }, injectTo },
          // For the worker alone. A link in the page itself would count as fetched: of what a screen needs, each file
          // would then wait until the one before it asks for it.
          { tag: 'template', children: stored, injectTo },
        ];
      },
    },
    async writeBundle() {
      await build({
        configFile: false,
        root: config.root,
        mode: config.mode,
        logLevel: 'warn',
        publicDir: false,
        resolve: { alias: config.resolve.alias },
        define: { 'import.meta.env.VITE_RELEASE': JSON.stringify(release) },
        build: {
          outDir: config.build.outDir,
          emptyOutDir: false,
          target: config.build.target,
          rolldownOptions: {
            input: join(config.root, 'src/sw/sw.ts'),
            output: { format: 'iife', entryFileNames: 'sw.js' },
          },
        },
      });
    },
  };
}
