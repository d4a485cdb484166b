import { isApiError } from '@/api/errors';
import type { TrainingCapabilities } from '@/contract/training';
import type { TrainingBatch } from './batchTrainingSources';
import { giveTrainingConsent, makeTrainingExample } from './trainingApi';

export interface ExampleCount {
  /** Batches that are done, those of examples that existed already included. */
  done: number;
  duplicates: number;
}

const isDuplicate = (error: unknown) =>
  isApiError(error) && error.serverCode === 'DUPLICATE_TRAINING_RECORD';

/** Sends the batches one after the other, and tells after each how far it is. Rejects at the first that fails. */
export async function createExamples(
  batches: readonly TrainingBatch[],
  { endpoint, model }: TrainingCapabilities['distillation'],
  signal: AbortSignal,
  progress: (count: ExampleCount) => void,
): Promise<void> {
  const count: ExampleCount = { done: 0, duplicates: 0 };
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
      if (!isDuplicate(error)) throw error;
      count.duplicates += 1;
    }
    count.done += 1;
    progress({ ...count });
  }
}
