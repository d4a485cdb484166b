import type { LiveTrainingEvent } from '@/contract/training';

const LONGEST_EVENT = 65_536;
const PREFIX = 'data: ';

/** The events of a running training, to the end of the stream. Whoever stops listening ends the stream. */
export async function* readTrainingEvents(
  body: ReadableStream<Uint8Array>,
): AsyncGenerator<LiveTrainingEvent> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let rest = '';
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) return;
      const events = (rest + decoder.decode(value, { stream: true })).split('\n\n');
      rest = events.pop() ?? '';
      if (rest.length > LONGEST_EVENT) throw new Error('Invalid telemetry');
      for (const event of events) {
        if (event.startsWith(PREFIX)) yield JSON.parse(event.slice(PREFIX.length));
      }
    }
  } finally {
    await reader.cancel().catch(() => undefined);
    reader.releaseLock();
  }
}
