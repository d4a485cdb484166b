import { setTimeout as sleep } from 'node:timers/promises';
import type { AdvisorStreamEvent } from '../../../src/contract/ai.ts';
import { CONTROL_PATH } from '../../faults.ts';
import { type Api, answer, type Call, readBody } from '../../http.ts';
import type { World } from '../../world.ts';

const WORDS_AT_ONCE = 4;
const PAUSE = 15;

/** The pieces of a whole response: texts, or bytes where a test cuts through a character. */
export interface StreamScript {
  chunks: (string | number[])[];
  /** Milliseconds before each piece. */
  pause?: number;
}

const scripts = new WeakMap<World, StreamScript>();
const encoder = new TextEncoder();

export const eventLine = (event: AdvisorStreamEvent) => `data: ${JSON.stringify(event)}\n`;

function scriptFor(text: string): StreamScript {
  const words = text.match(/\s*\S+/g) ?? [];
  const chunks: string[] = [];
  for (let start = 0; start < words.length; start += WORDS_AT_ONCE) {
    chunks.push(eventLine({ token: words.slice(start, start + WORDS_AT_ONCE).join('') }));
  }
  return { chunks: [...chunks, eventLine({ done: true })], pause: PAUSE };
}

/** Sends an answer bit by bit, as it would come from a model. */
export function streamAnswer(call: Call, text: string): Response {
  const world = call.get('world');
  const { chunks, pause = 0 } = scripts.get(world) ?? scriptFor(text);
  scripts.delete(world);
  const pieces = chunks.values();
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      const { value, done } = pieces.next();
      if (done === true) {
        controller.close();
        return;
      }
      if (pause > 0) await sleep(pause);
      controller.enqueue(
        typeof value === 'string' ? encoder.encode(value) : Uint8Array.from(value),
      );
    },
  });
  return call.body(body, 200, { 'Content-Type': 'text/event-stream; charset=utf-8' });
}

/** Lets a test write the next answer stream of its world, to the byte. */
export function addStreamTestRoutes(api: Api): void {
  api.post(`${CONTROL_PATH}/answer-stream`, async (call) => {
    scripts.set(call.get('world'), (await readBody(call)) as unknown as StreamScript);
    return answer(call, {});
  });
}
