import { isPositiveId } from '@/lib/ids';

/** Receives the stored drafts, and the conversations whose draft changed while they were being read. */
export type ShowDrafts = (
  stored: ReadonlyMap<number, string>,
  changedMeanwhile: ReadonlySet<number>,
) => void;

let boundAccount: number | null = null;
let generation = 0;
// One line for all writes: no deletion may overtake an earlier write.
let queue: Promise<unknown> = Promise.resolve();
const changed = new Set<number>();

// The vault is not needed before somebody is signed in.
const draftRecords = () => import('./draftRecords');

function enqueue(task: () => Promise<unknown>): void {
  queue = queue.then(task).catch(() => undefined);
}

/** Mirrors what somebody typed into the vault of the bound account; an empty text removes it there. */
export function recordDraftChange(dialogId: number, text: string): void {
  changed.add(dialogId);
  const account = boundAccount;
  if (account === null) return;
  enqueue(async () => (await draftRecords()).persistComposerDraft(account, dialogId, text));
}

export function bindDraftAccount(accountId: number, show: ShowDrafts): void {
  if (!isPositiveId(accountId) || accountId === boundAccount) return;
  boundAccount = accountId;
  changed.clear();
  generation += 1;
  const loading = generation;
  queue
    .then(async () => (await draftRecords()).loadComposerDrafts(accountId))
    .then(
      (stored) => {
        if (loading === generation) show(stored, changed);
      },
      () => undefined,
    );
}

export function releaseDraftAccount(accountId: number | null): void {
  boundAccount = null;
  changed.clear();
  generation += 1;
  if (!isPositiveId(accountId)) return;
  enqueue(async () => (await draftRecords()).clearComposerDrafts(accountId));
}
