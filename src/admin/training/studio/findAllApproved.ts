import { getTrainingRecords } from '@/admin/training/trainingApi';
import type { TrainingRecord, TrainingRecordPage } from '@/contract/training';

/** The most examples that one file or one training takes. */
const MOST_EXAMPLES = 500;

/** The ids of all approved examples, whatever the list shows. */
export async function findAllApproved(signal: AbortSignal): Promise<TrainingRecord['id'][]> {
  const ids: TrainingRecord['id'][] = [];
  let cursor: TrainingRecordPage['nextCursor'] = '';
  while (cursor !== null) {
    const page = await getTrainingRecords({ status: 'approved' }, cursor, signal);
    ids.push(...page.records.map(({ id }) => id));
    if (ids.length > MOST_EXAMPLES) throw new Error('EXPORT_REQUIRES_1_TO_500_APPROVED_RECORDS');
    const { nextCursor } = page;
    // It would go on for ever.
    if (nextCursor !== null && String(nextCursor) === String(cursor)) {
      throw new Error('INVALID_RECORD_CURSOR');
    }
    cursor = nextCursor;
  }
  return ids;
}
