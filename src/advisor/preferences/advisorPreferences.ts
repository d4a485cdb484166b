import type { ContextSource } from '@/advisor/memory/sources/advisorScope';
import { text } from '@/i18n/text';
import { isPositiveId } from '@/lib/ids';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { requireSession } from '@/session/session';
import { type AdvisorRecord, changeAdvisorRecord } from './advisorRecord';

/** What a person chooses for the advisor. */
export interface AdvisorPreferences {
  sourceId: ContextSource;
  allowAllDialogs: boolean;
  style: string;
  facts: string;
  entities: string;
}

/** These read more than one conversation. */
export const isWideSource = (sourceId: ContextSource): boolean =>
  sourceId === 'all' || sourceId === 'groups';

export async function saveAdvisorPreferences(
  userId: number,
  savedDialogId: number,
  { allowAllDialogs, ...fields }: AdvisorPreferences,
  known: AdvisorRecord,
): Promise<void> {
  if (isWideSource(fields.sourceId) && !allowAllDialogs) {
    throw new Error(text('Enable conversation context to use this selection.'));
  }
  await changeAdvisorRecord(userId, { fields, known, replacesUnreadable: true });
  requireSession(userId);

  const { grantAllE2eeConsent, grantE2eeConsent, setAllowAllDialogs } =
    useAiSettingsStore.getState();
  if (allowAllDialogs) {
    // Without a list: entered one by one, all would stay open when this is switched off.
    grantAllE2eeConsent();
    return;
  }
  // Before the others are closed, or the advisor closes with them.
  grantE2eeConsent(savedDialogId);
  const chosen = Number(fields.sourceId);
  if (isPositiveId(chosen)) grantE2eeConsent(chosen);
  setAllowAllDialogs(false);
}

/** Forgets notes and names. The chat and the way of writing stay. */
export function eraseAdvisorMemory(userId: number, known: AdvisorRecord): Promise<void> {
  const fields = { facts: '', entities: '' };
  return changeAdvisorRecord(userId, { fields, known, replacesUnreadable: true });
}
