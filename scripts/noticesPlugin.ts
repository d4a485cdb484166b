import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

/**
 * What ships and has a notice that asks to travel with it. Vite lists the licenses of scripts by itself, but knows
 * neither fonts and data, nor what a package has inside, nor what only a worker imports.
 */
const notices: readonly [name: string, file: string][] = [
  ['@fontsource-variable/inter', '../node_modules/@fontsource-variable/inter/LICENSE'],
  ['@fontsource-variable/vazirmatn', '../node_modules/@fontsource-variable/vazirmatn/LICENSE'],
  ['events, in livekit-client', '../node_modules/events/LICENSE'],
  ['jose, in livekit-client', '../node_modules/jose/LICENSE.md'],
  ['loglevel, in livekit-client', '../node_modules/loglevel/LICENSE-MIT'],
  ['machina, in livekit-client', '../node_modules/machina/LICENSE'],
  ['protobuf, in livekit-client', 'notices/protobuf.txt'],
  ['sdp, in livekit-client', '../node_modules/sdp/LICENSE'],
  ['sdp-transform, in livekit-client', '../node_modules/sdp-transform/LICENSE'],
  ['webrtc-adapter, in livekit-client', '../node_modules/webrtc-adapter/LICENSE.md'],
  ['BezierEasing and Transformation Matrix, in lottie-web', 'notices/lottie-web.txt'],
  ['emoji-datasource, in the names of emoji', 'notices/emoji-datasource.txt'],
  ['CLDR, in the names of emoji', 'notices/cldr.txt'],
];
const ofLocalModel: typeof notices = [
  ['@wllama/wllama', '../node_modules/@wllama/wllama/LICENCE'],
  ['llama.cpp, in @wllama/wllama', 'notices/llama.cpp.txt'],
];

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
