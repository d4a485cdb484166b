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
/** The latest texts that are not written yet. Typing is quicker than storing: only the last state counts. */
const unwritten = new Map<string, string>();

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
  const key = `${account}:${dialogId}`;
  const isQueued = unwritten.has(key);
  unwritten.set(key, text);
  if (isQueued) return;
  enqueue(async () => {
    const { persistComposerDraft } = await draftRecords();
    const latest = unwritten.get(key) ?? '';
    unwritten.delete(key);
    await persistComposerDraft(account, dialogId, latest);
  });
}

export function bindDraftAccount(accountId: number, show: ShowDrafts): void {
  if (!isPositiveId(accountId) || accountId === boundAccount) return;
  boundAccount = accountId;
  changed.clear();
  generation += 1;
  const loading = generation;
  // In line with the writes: the first key would otherwise replace a draft that nobody has seen yet.
  enqueue(async () => {
    const stored = await (await draftRecords()).loadComposerDrafts(accountId);
    if (loading === generation) show(stored, changed);
  });
}

export function releaseDraftAccount(accountId: number | null): void {
  boundAccount = null;
  changed.clear();
  generation += 1;
  if (!isPositiveId(accountId)) return;
  enqueue(async () => (await draftRecords()).clearComposerDrafts(accountId));
}
