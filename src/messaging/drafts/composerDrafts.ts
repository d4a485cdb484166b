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
  timer?: number;
}

/*
 * Each write is a transaction, which costs more than all else that a key does. It waits until somebody pauses, but not
 * for ever: a device that dies tells nobody.
 */
const QUIET = 400;
const LONGEST_WAIT = 3000;

let boundAccount: number | null = null;
let generation = 0;
// One line for all writes: no deletion may overtake an earlier write.
let queue: Promise<unknown> = Promise.resolve();
const changed = new Set<number>();
/** The latest texts that are not written yet. */
const unwritten = new Map<string, DraftChange>();
let lastWrite = 0;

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
  clearTimeout(unwritten.get(key)?.timer);
  const change: DraftChange = { account, dialogId, text };
  unwritten.set(key, change);
  // What was sent must not come back as a draft.
  const wait = text === '' ? 0 : Math.min(QUIET, lastWrite + LONGEST_WAIT - Date.now());
  if (wait > 0) change.timer = window.setTimeout(writeDraft, wait, key, change);
  else writeDraft(key, change);
}

function writeDraft(key: string, change: DraftChange): void {
  lastWrite = Date.now();
  enqueue(async () => {
    if (unwritten.get(key) !== change) return;
    const { persistComposerDraft } = await draftRecords();
    const { account, dialogId, text } = change;
    await persistComposerDraft(account, dialogId, text).catch(() => undefined);
    if (unwritten.get(key) === change) unwritten.delete(key);
  });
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

/** Ends the wait for a pause. */
export function writeDraftsNow(): void {
  for (const [key, change] of unwritten) {
    clearTimeout(change.timer);
    writeDraft(key, change);
  }
}

// Phones end pages in the background without a word.
document.addEventListener('visibilitychange', () => {
  if (document.visibilityState === 'hidden') writeDraftsNow();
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
  for (const [key, change] of unwritten) {
    if (change.account !== accountId) continue;
    clearTimeout(change.timer);
    unwritten.delete(key);
  }
  closing = null;
  safeStorage.remove(closingEntry(accountId));
  enqueue(async () => (await draftRecords()).clearComposerDrafts(accountId));
}
