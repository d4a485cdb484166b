import { isPositiveId } from '@/lib/ids';
import { safeStorage } from '@/lib/storage';
import type { SealClosingDrafts } from './closingDrafts';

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
const closingDrafts = () => import('./closingDrafts');
const closingEntry = (account: number) => `osmire.closing-drafts.${account}`;
/** Of the account that may be typing in this page. */
let closing: { account: number; seal?: SealClosingDrafts } | null = null;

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

/** From now on somebody may type, and the page may close at any letter. */
export async function expectDrafts(): Promise<void> {
  const account = boundAccount;
  if (account === null || closing?.account === account) return;
  const own: typeof closing = { account };
  closing = own;
  try {
    own.seal = await (await closingDrafts()).prepareClosingDrafts(account);
  } catch {
    // The next message field tries again.
    if (closing === own) closing = null;
  }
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
  if (closing === null || closing.account !== boundAccount) return;
  const own = [...unwritten.values()].filter(({ account }) => account === boundAccount);
  const sealed = closing.seal?.(own.map(({ dialogId, text }) => [dialogId, text]));
  if (sealed !== undefined && own.length > 0) safeStorage.set(closingEntry(boundAccount), sealed);
});
window.addEventListener('pageshow', ({ persisted }) => {
  // The page goes on after all, and writes its drafts itself.
  if (persisted && boundAccount !== null) safeStorage.remove(closingEntry(boundAccount));
});

async function takeClosingDrafts(account: number): Promise<void> {
  const sealed = safeStorage.get(closingEntry(account));
  if (sealed === null) return;
  // Damaged, or of a key that is gone: it will not get better.
  await (await closingDrafts()).openClosingDrafts(account, sealed).catch(() => undefined);
  safeStorage.remove(closingEntry(account));
}

export function bindDraftAccount(accountId: number, show: ShowDrafts): void {
  if (!isPositiveId(accountId) || accountId === boundAccount) return;
  boundAccount = accountId;
  changed.clear();
  generation += 1;
  const loading = generation;
  // In line with the writes: the first key would otherwise replace a draft that nobody has seen yet.
  enqueue(async () => {
    await takeClosingDrafts(accountId);
    const stored = await (await draftRecords()).loadComposerDrafts(accountId);
    if (loading === generation) show(stored, changed);
  });
}

export function releaseDraftAccount(accountId: number | null): void {
  boundAccount = null;
  changed.clear();
  generation += 1;
  if (!isPositiveId(accountId)) return;
  closing = null;
  safeStorage.remove(closingEntry(accountId));
  enqueue(async () => (await draftRecords()).clearComposerDrafts(accountId));
}
