import type { TrainingSource } from './collectOwnMessages';
import { meaningfulTrainingText } from './meaningfulTrainingText';
import { scrubTrainingText } from './scrubTrainingText';

interface ReadSource {
  scrubbed: string;
  /** Whether it is worth sending. */
  isMeaningful: boolean;
}

// At each key that somebody presses, the batches are counted anew: of thousands of texts, one has changed.
const known = new WeakMap<TrainingSource, ReadSource>();

/** What a source, which must not change afterwards, would send. */
export function readSource(source: TrainingSource): ReadSource {
  let read = known.get(source);
  if (read === undefined) {
    const { text } = source;
    const isMeaningful = meaningfulTrainingText(text) !== '';
    read = { scrubbed: scrubTrainingText(text), isMeaningful };
    known.set(source, read);
  }
  return read;
}
