import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

/**
 * What ships and has a notice that asks to travel with it. Vite lists the licenses of scripts by itself, but knows
 * neither fonts and data nor what a package has inside.
 */
const notices: readonly [name: string, file: string][] = [
  ['@fontsource-variable/inter', '../node_modules/@fontsource-variable/inter/LICENSE'],
  ['@fontsource-variable/vazirmatn', '../node_modules/@fontsource-variable/vazirmatn/LICENSE'],
  ['webrtc-adapter, in livekit-client', '../node_modules/webrtc-adapter/LICENSE.md'],
  ['emoji-datasource, in the names of emoji', 'notices/emoji-datasource.txt'],
  ['CLDR, in the names of emoji', 'notices/cldr.txt'],
];
const ofLocalModel: typeof notices = [['llama.cpp, in @wllama/wllama', 'notices/llama.cpp.txt']];

export function shippedNotices(): Plugin {
  let hasLocalModel = false;
  return {
    name: 'osmire:notices',
    apply: 'build',
    configResolved({ env }) {
      hasLocalModel = env.VITE_LOCAL_AI === 'true';
    },
    generateBundle() {
      const texts = [...notices, ...(hasLocalModel ? ofLocalModel : [])].map(
        ([name, file]) => `## ${name}\n\n${readFileSync(new URL(file, import.meta.url))}`,
      );
      this.emitFile({ type: 'asset', fileName: 'notices.md', source: texts.join('\n') });
    },
  };
}
