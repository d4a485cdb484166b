import { setTimeout as sleep } from 'node:timers/promises';
import { CONTROL_PATH } from './faults.ts';
import { type Api, answer, type Call, readBody } from './http.ts';
import type { World } from './world.ts';

/** The pieces of a whole response: texts, or bytes where a test cuts through a character. */
export interface StreamScript {
  chunks: (string | number[])[];
  /** Milliseconds before each piece. */
  pause?: number;
}

type Chunks = AsyncIterable<string | number[]>;

const scripts = new WeakMap<World, StreamScript>();
const encoder = new TextEncoder();

export const eventLine = (event: object) => `data: ${JSON.stringify(event)}\n`;

export async function* playScript({ chunks, pause = 0 }: StreamScript): Chunks {
  for (const chunk of chunks) {
    if (pause > 0) await sleep(pause);
    yield chunk;
  }
}

/** Sends the pieces as they come, and asks for no more of them once the client is gone. */
export function sendStream(call: Call, chunks: Chunks): Response {
  const world = call.get('world');
  const script = scripts.get(world);
  scripts.delete(world);
  const pieces = (script === undefined ? chunks : playScript(script))[Symbol.asyncIterator]();
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      const { value, done } = await pieces.next();
      if (done === true) controller.close();
      else {
        controller.enqueue(
          typeof value === 'string' ? encoder.encode(value) : Uint8Array.from(value),
        );
      }
    },
    async cancel() {
      await pieces.return?.();
    },
  });
  return call.body(body, 200, { 'Content-Type': 'text/event-stream; charset=utf-8' });
}

/** Lets a test write the next stream of its world, to the byte. */
export function addStreamTestRoutes(api: Api): void {
  api.post(`${CONTROL_PATH}/answer-stream`, async (call) => {
    scripts.set(call.get('world'), (await readBody(call)) as unknown as StreamScript);
    return answer(call, {});
  });
}
