import { type AdvisorRecord, changeAdvisorRecord } from '@/advisor/preferences/advisorRecord';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';

/** Keeps what the next question goes on from, for as long as the advisor may read its own conversation. */
export async function saveAdvisorMemory(
  userId: number,
  savedDialogId: number,
  fields: Partial<Pick<AdvisorRecord, 'history' | 'scopes'>>,
  known: AdvisorRecord,
): Promise<void> {
  if (!hasAiConsentForDialog(savedDialogId)) return;
  await changeAdvisorRecord(userId, { fields, known });
}
