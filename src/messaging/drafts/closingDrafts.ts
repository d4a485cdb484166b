import { closingCipher, takeClosingLines } from '@/crypto/vault/closingCipher';
import { isStorageFull } from '@/storage/storageFailure';
import { type LeavingText, updateComposerDraft } from './draftRecords';

interface ClosingDrafts {
  at: number;
  /** By conversation; an empty text stands for a draft that is gone. */
  texts: readonly (readonly [number, string])[];
  /** Earlier versions knew none. */
  leaving?: readonly LeavingText[];
}

export type SealClosingDrafts = (
  texts: ClosingDrafts['texts'],
  leaving?: ClosingDrafts['leaving'],
) => string;

export async function prepareClosingDrafts(userId: number): Promise<SealClosingDrafts> {
  const { seal } = await closingCipher(userId);
  return (texts, leaving) => seal({ at: Date.now(), texts, leaving } satisfies ClosingDrafts);
}

/** What the device has no room for, by conversation, as it stood last; null where only texts had left the field. */
type Unstored = Map<number, string | null>;

/** Brings what closed pages have left to its place in the vault. Lines that find no room there are to be kept. */
export async function takeClosingDrafts(
  userId: number,
  lines: readonly string[],
  ended: ReadonlySet<string>,
): Promise<{ kept: readonly string[]; unstored: Unstored }> {
  const unstored: Unstored = new Map();
  const kept = await takeClosingLines(userId, 'drafts', lines, (line) =>
    openClosingDrafts(userId, line, ended, unstored),
  );
  return { kept, unstored };
}

/** Leaves out the texts of operations that have `ended`. False when something is `unstored`. */
export async function openClosingDrafts(
  userId: number,
  sealed: string,
  ended: ReadonlySet<string> = new Set(),
  unstored: Unstored = new Map(),
): Promise<boolean> {
  const { open } = await closingCipher(userId);
  const { at, texts, ...left } = open(sealed) as ClosingDrafts;
  const leaving = (left.leaving ?? []).filter(({ operationId }) => !ended.has(operationId));
  const changed = new Map<number, string | null>(texts);
  for (const { dialogId } of leaving) if (!changed.has(dialogId)) changed.set(dialogId, null);
  let isStored = true;
  for (const [dialogId, text] of changed) {
    const own = leaving.filter((each) => each.dialogId === dialogId);
    try {
      // An earlier line that is kept would later bring back what this one has changed.
      if (!unstored.has(dialogId)) {
        await updateComposerDraft(userId, dialogId, text, at, own);
        continue;
      }
    } catch (error) {
      if (!isStorageFull(error)) throw error;
    }
    isStored = false;
    unstored.set(dialogId, text ?? unstored.get(dialogId) ?? null);
  }
  return isStored;
}
