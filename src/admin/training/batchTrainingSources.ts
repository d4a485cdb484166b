import type { SourceMessage } from '@/contract/training';
import type { TrainingSource } from './collectOwnMessages';
import { readSource } from './readSource';

const MOST_SOURCES = 20;
const MOST_CHARACTERS = 32_000;
/** What the server takes. Scrubbing can make a text longer than it was cut to. */
const LONGEST_SOURCE = 4000;

/** What one example is made of. */
export interface TrainingBatch {
  dialogId: number;
  sources: SourceMessage[];
}

/** Groups the sources in their order. A message that was cut goes into several examples. */
export function batchTrainingSources(sources: readonly TrainingSource[]): TrainingBatch[] {
  const batches: TrainingBatch[] = [];
  let characters = 0;
  for (const source of sources) {
    const { dialogId, messageId } = source;
    const text = readSource(source).scrubbed;
    if (text.trim() === '') continue;
    if (text.length > LONGEST_SOURCE) throw new Error('SOURCE_TOO_LONG');
    let batch = batches.at(-1);
    if (
      batch?.dialogId !== dialogId ||
      batch.sources.length >= MOST_SOURCES ||
      characters + text.length > MOST_CHARACTERS ||
      batch.sources.some((other) => other.messageId === messageId)
    ) {
      batch = { dialogId, sources: [] };
      batches.push(batch);
      characters = 0;
    }
    batch.sources.push({ messageId, text });
    characters += text.length;
  }
  return batches;
}
