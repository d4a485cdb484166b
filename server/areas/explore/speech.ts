import { spawn } from 'node:child_process';
import { Refusal } from '../../http.ts';
import type { World } from '../../world.ts';

const LONGEST_WAIT = 30_000;

const clips = new WeakMap<World, Uint8Array<ArrayBuffer>>();

/** Tests hear this instead of a voice. */
export function setTestClip(world: World, clip: number[]): void {
  clips.set(world, Uint8Array.from(clip));
}

/** Written into a pipe, the lengths in the head of a WAV are made up, and players show hours. */
function setLengths(clip: Buffer): void {
  const data = clip.indexOf('data', 12, 'latin1');
  if (data < 0) return;
  clip.writeUInt32LE(clip.length - 8, 4);
  clip.writeUInt32LE(clip.length - data - 8, data + 4);
}

function unavailable(): Refusal {
  return new Refusal(503, 'No voice is installed here.', 'EXPLORE_TTS_UNAVAILABLE');
}

/** Reads the text aloud with the machine's own voice, where `espeak-ng` is installed. */
export function speak(
  world: World,
  text: string,
  language: 'en' | 'fa',
): Promise<Uint8Array<ArrayBuffer>> {
  const clip = clips.get(world);
  if (clip !== undefined) return Promise.resolve(clip);
  return new Promise((resolve, reject) => {
    const voice = spawn('espeak-ng', ['-v', language, '--stdin', '--stdout'], {
      stdio: ['pipe', 'pipe', 'ignore'],
      timeout: LONGEST_WAIT,
    });
    const chunks: Buffer[] = [];
    voice.stdout.on('data', (chunk: Buffer) => chunks.push(chunk));
    voice.on('error', () => reject(unavailable()));
    voice.on('close', (code, signal) => {
      if (signal !== null) {
        reject(new Refusal(504, 'The voice took too long.', 'EXPLORE_TTS_TIMEOUT'));
      } else if (code !== 0 || chunks.length === 0) reject(unavailable());
      else {
        const clip = Buffer.concat(chunks);
        setLengths(clip);
        resolve(new Uint8Array(clip));
      }
    });
    // It may end before it has read everything.
    voice.stdin.on('error', () => undefined);
    voice.stdin.end(text);
  });
}

/** The words of a Markdown text, with a pause after each line. */
export function toSpokenText(markdown: string): string {
  return markdown
    .replace(/!?\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/^\s*(#+|[-*>]|\d+\.)\s+/gm, '')
    .replace(/[*_`~]/g, '')
    .split(/\n+/)
    .map((line) => line.trim())
    .filter(Boolean)
    .map((line) => (/[.!?؟:…]$/.test(line) ? line : `${line}.`))
    .join('\n');
}
