import { isPositiveId } from '@/lib/ids';

/** Receives the stored drafts, and the conversations whose draft changed while they were being read. */
export type ShowDrafts = (
  stored: ReadonlyMap<number, string>,
  changedMeanwhile: ReadonlySet<number>,
) => void;

interface DraftChange {
  account: number;
  dialogId: number;
  text: string;
}

let boundAccount: number | null = null;
let generation = 0;
// One line for all writes: no deletion may overtake an earlier write.
let queue: Promise<unknown> = Promise.resolve();
const changed = new Set<number>();
/** The latest texts that are not written yet. Typing is quicker than storing: only the last state counts. */
const unwritten = new Map<string, DraftChange>();

// The vault is not needed before somebody is signed in.
const draftRecords = () => import('./draftRecords');
let closingDrafts: typeof import('./closingDrafts') | null = null;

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
  unwritten.set(key, { account, dialogId, text });
  if (!isQueued) enqueue(() => writeLatest(key));
}

async function writeLatest(key: string): Promise<void> {
  const { persistComposerDraft } = await draftRecords();
  for (let change = unwritten.get(key); change; change = unwritten.get(key)) {
    const { account, dialogId, text } = change;
    await persistComposerDraft(account, dialogId, text).catch(() => undefined);
    if (unwritten.get(key) === change) unwritten.delete(key);
  }
}

window.addEventListener('pagehide', () => {
  if (boundAccount === null) return;
  const own = [...unwritten.values()].filter(({ account }) => account === boundAccount);
  closingDrafts?.keepClosingDrafts(
    boundAccount,
    own.map(({ dialogId, text }) => [dialogId, text]),
  );
});
window.addEventListener('pageshow', ({ persisted }) => {
  if (persisted && boundAccount !== null) closingDrafts?.dropClosingDrafts(boundAccount);
});

export function bindDraftAccount(accountId: number, show: ShowDrafts): void {
  if (!isPositiveId(accountId) || accountId === boundAccount) return;
  boundAccount = accountId;
  changed.clear();
  generation += 1;
  const loading = generation;
  // In line with the writes: the first key would otherwise replace a draft that nobody has seen yet.
  enqueue(async () => {
    closingDrafts = await import('./closingDrafts');
    await closingDrafts.takeClosingDrafts(accountId).catch(() => undefined);
    const stored = await (await draftRecords()).loadComposerDrafts(accountId);
    if (loading === generation) show(stored, changed);
  });
}

export function releaseDraftAccount(accountId: number | null): void {
  boundAccount = null;
  changed.clear();
  generation += 1;
  if (!isPositiveId(accountId)) return;
  enqueue(async () => {
    (await import('./closingDrafts')).clearClosingDrafts(accountId);
    await (await draftRecords()).clearComposerDrafts(accountId);
  });
}
