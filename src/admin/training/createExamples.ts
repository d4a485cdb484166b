import { isApiError } from '@/api/errors';
import type { TrainingCapabilities } from '@/contract/training';
import type { TrainingBatch } from './batchTrainingSources';
import { giveTrainingConsent, makeTrainingExample } from './trainingApi';

export interface ExampleCount {
  /** Batches that are done, those that gave no new example included. */
  done: number;
  duplicates: number;
  /** Batches with nothing to learn from. */
  empty: number;
}

/** Why a batch gives no new example, however often it is sent. All the others would wait behind it for ever. */
const countedAs: Readonly<Record<string, 'duplicates' | 'empty'>> = {
  DUPLICATE_TRAINING_RECORD: 'duplicates',
  NO_TRAINABLE_KNOWLEDGE: 'empty',
  EMPTY_OR_OVERSIZED_THREAD: 'empty',
};

/** Sends the batches one after the other, and tells after each how far it is. Rejects at the first that fails. */
export async function createExamples(
  batches: readonly TrainingBatch[],
  { endpoint, model }: TrainingCapabilities['distillation'],
  signal: AbortSignal,
  progress: (count: ExampleCount) => void,
): Promise<void> {
  const count: ExampleCount = { done: 0, duplicates: 0, empty: 0 };
  const consents = new Map<number, string>();
  for (const batch of batches) {
    signal.throwIfAborted();
    const { dialogId } = batch;
    const consentId = consents.get(dialogId) ?? (await giveTrainingConsent(dialogId, signal));
    consents.set(dialogId, consentId);
    try {
      await makeTrainingExample(
        { ...batch, endpoint, model, consentId, domain: 'personal', mode: 'personal' },
        signal,
      );
    } catch (error) {
      const reason = isApiError(error) ? countedAs[error.serverCode ?? ''] : undefined;
      if (reason === undefined) throw error;
      count[reason] += 1;
    }
    count.done += 1;
    progress({ ...count });
  }
}
