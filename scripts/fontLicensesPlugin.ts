import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

const fonts = ['@fontsource-variable/inter', '@fontsource-variable/vazirmatn'];

/** Vite lists the licenses of scripts; those of the fonts ask to travel with them as well. */
export function fontLicenses(): Plugin {
  return {
    name: 'osmire:font-licenses',
    apply: 'build',
    generateBundle() {
      const texts = fonts.map((name) => {
        const license = readFileSync(new URL(`../node_modules/${name}/LICENSE`, import.meta.url));
        return `## ${name}\n\n${license}`;
      });
      this.emitFile({ type: 'asset', fileName: 'font-licenses.md', source: texts.join('\n') });
    },
  };
}
