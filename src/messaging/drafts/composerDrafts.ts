import { closedPages } from '@/crypto/vault/closedPages';
import { isPositiveId } from '@/lib/ids';
import { nextMoment } from '@/messaging/store/localMessage';
import { isStorageFull } from '@/storage/storageFailure';
import type { ClosingDrafts } from './closingDrafts';
import type { LeavingText, SentTo } from './draftRecords';

/** Receives the stored drafts, and the conversations whose draft changed while they were being read. */
export type ShowDrafts = (
  userId: number,
  stored: ReadonlyMap<number, string>,
  changedMeanwhile: ReadonlySet<number>,
) => void;

/** What another tab tells of the draft that all of them show. */
export interface DraftNews {
  dialogId: number;
  /** The whole draft, which is empty when it was sent or deleted there. */
  text: string;
  /** Set when only `text` has come back to the field: behind this, which had come back before. */
  returned?: string;
  /** Of what has come back. */
  operationId?: string;
}

export type FollowDraft = (news: DraftNews, isTyping: boolean) => void;

/** Texts have left a field in another tab, which may close before they are sent, or has been closed. */
export type WatchLeavingTexts = (account: number, operationIds?: readonly string[]) => void;

interface DraftChange {
  account: number;
  dialogId: number;
  /** Null when only texts beside the draft have changed. */
  text: string | null;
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
/** Likewise, by operation; each is written with the draft that it has left or come back to. */
const unwrittenLeaving = new Map<string, LeavingText & { account: number }>();
let lastWrite = 0;
/** Operations whose text is sent or back in its field: what a closed page has left of them may come later. */
const ended = new Set<string>();
let watchLeavingTexts: WatchLeavingTexts = () => undefined;

type AccountNews = (DraftNews | { left: readonly string[] }) & { account: number };

/** All tabs show the same draft: whoever goes on in another one finds their words there, and writes over none. */
const otherTabs = new BroadcastChannel('osmire-drafts');
const tellOtherTabs = (news: AccountNews) => otherTabs.postMessage(news);

// The vault is not needed before somebody is signed in.
const draftRecords = () => import('./draftRecords');

/** Drafts that the device does not take: they stay where the closed pages have left them. */
let unstored = new Map<number, string | null>();

const closed = closedPages<ClosingDrafts>('drafts', {
  unwritten() {
    const isOwn = ({ account }: { account: number }) => account === boundAccount;
    const own = [...unwritten.values()].filter(isOwn);
    const texts = own.flatMap(({ dialogId, text }) =>
      text === null ? [] : [[dialogId, text] as const],
    );
    const leaving = [...unwrittenLeaving.values()].filter(isOwn).map(withoutAccount);
    return own.length === 0 ? null : { at: Date.now(), texts, leaving };
  },
  onLeft(account, { texts }) {
    for (const [dialogId, text] of texts) tellOtherTabs({ account, dialogId, text });
  },
  async store(account, left) {
    const { storeClosingDrafts } = await import('./closingDrafts');
    await storeClosingDrafts(account, left, ended, unstored, (dialogId, text) => {
      const data: AccountNews = { account, dialogId, text };
      tellOtherTabs(data);
      // This page may have read the draft before.
      otherTabs.dispatchEvent(new MessageEvent('message', { data }));
    });
  },
  onClosed: (account) => watchLeavingTexts(account),
});

/** From now on somebody may type, and the page may close at any letter. */
export const expectDrafts = closed.expect;

/** Runs in line with all writes, and answers what is `unstored` then. */
async function takeClosedPages(account: number) {
  unstored = new Map();
  await closed.take(account);
  return unstored;
}

/** A text that a closing page has left to the others would be sent here, and come back to its field there. */
function enqueue(task: () => Promise<unknown>): void {
  queue = queue
    .then(closed.whileOpen)
    .then(task)
    .catch(() => undefined)
    .then(closed.whileOpen);
}

/** Mirrors what somebody typed into the vault of the bound account; an empty text removes it there. */
export function recordDraftChange(dialogId: number, text: string): void {
  changed.add(dialogId);
  // What was sent must not come back as a draft.
  planWrite(dialogId, text, text === '');
}

/** Stores what was moved. The draft stays as it is: another tab may have written it. */
export function recordLeavingTexts(dialogId: number, isUrgent: boolean): void {
  planWrite(dialogId, null, isUrgent);
}

function planWrite(dialogId: number, text: string | null, isUrgent: boolean): void {
  const account = boundAccount;
  if (account === null) return;
  const key = `${account}:${dialogId}`;
  const before = unwritten.get(key);
  clearTimeout(before?.timer);
  const change: DraftChange = { account, dialogId, text: text ?? before?.text ?? null };
  unwritten.set(key, change);
  const wait = isUrgent ? 0 : Math.min(QUIET, lastWrite + LONGEST_WAIT - Date.now());
  if (wait > 0) change.timer = window.setTimeout(writeDraft, wait, key);
  else writeDraft(key);
}

/** To be followed by the change of the draft that comes with it, or by `recordLeavingTexts`. */
export function moveLeavingText(
  dialogId: number,
  operationId: string,
  text: string | null,
  sentTo?: SentTo,
): void {
  if (boundAccount === null) return;
  const leftAt = sentTo ? nextMoment() : Date.now();
  const move = { account: boundAccount, dialogId, operationId, text, leftAt, sentTo };
  if (text === null) ended.add(operationId);
  else ended.delete(operationId);
  unwrittenLeaving.set(operationId, move);
}

/** A tab in which somebody types would write over what has come back to the field of this one. */
export function tellReturnedText(news: DraftNews): void {
  if (boundAccount !== null) tellOtherTabs({ ...news, account: boundAccount });
}

/**
 * Whoever removes a text that has left its field waits for this: it would otherwise be stored afterwards. Never where the
 * page closes and has left it to the next one.
 */
export const leavingTextIsStored = (): Promise<unknown> => queue;

/** Resolves when the vault has all that was recorded so far, and what closed pages have left. */
export async function draftsAreStored(): Promise<void> {
  const account = boundAccount;
  if (account !== null) enqueue(() => takeClosedPages(account));
  await queue;
}

/** The outbox has taken it over. */
export function forgetLeavingText(operationId: string): void {
  unwrittenLeaving.delete(operationId);
  ended.add(operationId);
}

/** They go with the outbox, not with the drafts: whoever signs in again after the server has ended a session has both. */
export async function forgetLeavingTexts(account: number): Promise<void> {
  enqueue(async () => (await draftRecords()).clearLeavingTexts(account));
  await queue;
}

const withoutAccount = ({ account: _, ...text }: LeavingText & { account: number }) => text;

function writeDraft(key: string): void {
  lastWrite = Date.now();
  enqueue(async () => {
    const { persistComposerDraft } = await draftRecords();
    const change = unwritten.get(key);
    if (change === undefined) return;
    const { account, dialogId, text } = change;
    const leaving = [...unwrittenLeaving.values()].filter(
      (each) => each.account === account && each.dialogId === dialogId,
    );
    // Older words that had no room come before: later, they would take the place of these.
    const left = await takeClosedPages(account);
    try {
      await persistComposerDraft(account, dialogId, text, { leaving: leaving.map(withoutAccount) });
      // What it has left to other tabs by now is newer, and they tell it.
      await closed.whileOpen();
    } catch (error) {
      // Tried again when the page is left: a draft that stays would bring back what has been sent by then.
      if (isStorageFull(error)) return;
    }
    if (unwritten.get(key) === change && !left.has(dialogId)) unwritten.delete(key);
    if (text !== null) tellOtherTabs({ account, dialogId, text });
    const gone = leaving.filter((each) => each.text !== null).map((each) => each.operationId);
    if (gone.length > 0) tellOtherTabs({ account, left: gone });
    for (const [id, one] of unwrittenLeaving)
      if (leaving.includes(one)) unwrittenLeaving.delete(id);
  });
}

/** Ends the wait for a pause. */
export function writeDraftsNow(): void {
  for (const [key, change] of unwritten) {
    clearTimeout(change.timer);
    writeDraft(key);
  }
}

// Phones end pages in the background without a word.
document.addEventListener('visibilitychange', () => {
  if (document.visibilityState === 'hidden') writeDraftsNow();
});

export function bindDraftAccount(
  accountId: number,
  show: ShowDrafts,
  follow?: FollowDraft,
  watch: WatchLeavingTexts = draftsAreStored,
): void {
  if (!isPositiveId(accountId) || accountId === boundAccount) return;
  boundAccount = accountId;
  closed.reopen();
  watchLeavingTexts = watch;
  /** What other tabs have told while the stored drafts were being read. */
  const newer = new Set<number>();
  otherTabs.onmessage = ({ data: { account, ...news } }: MessageEvent<AccountNews>) => {
    if (account !== boundAccount) return;
    if ('left' in news) return watch(account, news.left);
    if (news.operationId !== undefined) ended.add(news.operationId);
    const isTyping = typeof unwritten.get(`${account}:${news.dialogId}`)?.text === 'string';
    // Whoever types here still gets what was begun elsewhere, but not what has been sent there.
    const isSettled = !isTyping || news.text === '';
    if (isSettled && news.returned === undefined) newer.add(news.dialogId);
    follow?.(news, isTyping);
  };
  changed.clear();
  generation += 1;
  const loading = generation;
  // In line with the writes: the first key would otherwise replace a draft that nobody has seen yet.
  enqueue(async () => {
    const left = await takeClosedPages(accountId);
    const stored = await (await draftRecords()).loadComposerDrafts(accountId);
    for (const [dialogId, text] of left) {
      if (text === '') stored.delete(dialogId);
      else if (text !== null) stored.set(dialogId, text);
    }
    for (const dialogId of newer) stored.delete(dialogId);
    if (loading === generation) show(accountId, stored, changed);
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
  for (const { account, operationId } of unwrittenLeaving.values()) {
    if (account === accountId) unwrittenLeaving.delete(operationId);
  }
  closed.forget(accountId);
  enqueue(async () => (await draftRecords()).clearComposerDrafts(accountId));
}
