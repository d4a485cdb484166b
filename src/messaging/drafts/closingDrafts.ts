import { DraftTooLargeError, type LeavingText, updateComposerDraft } from './draftRecords';

/** What a page that closes has not written yet. */
export interface ClosingDrafts {
  at: number;
  /** By conversation; an empty text stands for a draft that is gone. */
  texts: readonly (readonly [number, string])[];
  /** Earlier versions knew none. */
  leaving?: readonly LeavingText[];
}

/**
 * Brings them to their place in the vault, without the texts of operations that have `ended`. Fails when the device
 * takes not all of them: `unstored` has the others by conversation, as they stood last; null where only texts had left
 * the field.
 */
export async function storeClosingDrafts(
  userId: number,
  { at, texts, ...left }: ClosingDrafts,
  ended: ReadonlySet<string>,
  unstored: Map<number, string | null>,
  tell: (dialogId: number, stored: string) => void,
): Promise<void> {
  const leaving = (left.leaving ?? []).filter(({ operationId }) => !ended.has(operationId));
  const changed = new Map<number, string | null>(texts);
  for (const { dialogId } of leaving) if (!changed.has(dialogId)) changed.set(dialogId, null);
  let hasRoom = true;
  for (const [dialogId, text] of changed) {
    const own = leaving.filter((each) => each.dialogId === dialogId);
    // An earlier page that is kept would later bring back what this one has changed.
    if (!unstored.has(dialogId)) {
      try {
        const stored = await updateComposerDraft(userId, dialogId, text, at, own);
        if (stored !== null) tell(dialogId, stored);
        continue;
      } catch (error) {
        // Its last shorter state stays.
        if (error instanceof DraftTooLargeError) continue;
      }
    }
    hasRoom = false;
    unstored.set(dialogId, text ?? unstored.get(dialogId) ?? null);
  }
  if (!hasRoom) throw new Error('Some drafts could not be stored');
}
