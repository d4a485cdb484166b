import type { ChatMessage } from '@/contract/messages';
import { timeOf } from '@/lib/timeOf';
import { type DialogMessages, dialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { fetchPage, PAGE_SIZE, type Visit } from './loadMessages';

/** Of the ids that a page takes elsewhere. A page that is full may leave something out. */
const CAUTION = 0.8;

/** How many ids a page takes here: between two messages of a conversation lie those of all others. */
function idsOfPage({ items, nextBeforeId }: DialogMessages): number {
  const ids = items.flatMap(({ id }) => (id > 0 && id >= (nextBeforeId ?? 0) ? [id] : []));
  const span = (ids.at(-1) ?? 0) - (ids[0] ?? 0);
  return Math.max(PAGE_SIZE, (span * PAGE_SIZE) / Math.max(1, ids.length));
}

/**
 * Reads on after a message. The server gives only what stands before an id, so the id behind the next page is searched
 * for: further on where nothing was written in between, and nearer where a page does not reach back.
 */
async function readAfter(visit: Visit, { id, createdAt }: ChatMessage, end: number): Promise<void> {
  const add = (messages: readonly ChatMessage[], beforeId: number) =>
    useMessageStore.getState().addStretch(visit.dialogId, messages, { from: id, to: beforeId - 1 });
  // Others may have been written in the same moment.
  const since = new Date(timeOf(createdAt) - 1).toISOString();
  let width = Math.ceil(CAUTION * idsOfPage(dialogEntry(visit.dialogId)));
  let [start, limit] = [id + 1, end];
  /** What is known from the limit on, up to another id: more than a page lies before it, or nothing. */
  let further: ChatMessage[] = [];
  let behindIt = end;
  for (;;) {
    const beforeId = start + width / CAUTION < limit ? start + width : limit;
    const page = await fetchPage(visit, { beforeId, since });
    if (page === null) return;
    const news = page.messages.filter((message) => message.id > id);
    const first = news[0]?.id ?? beforeId;
    if (beforeId < limit && news.length === 0) {
      start = beforeId;
      width *= 4;
      continue;
    }
    if (beforeId < limit) behindIt = beforeId;
    further = beforeId < limit ? news : [...news, ...further];
    if (news.length < PAGE_SIZE || first === start) return add(further, behindIt);
    width = Math.ceil(Math.min((first - start) / 2, CAUTION * (beforeId - first)));
    limit = first;
  }
}

/** Reads back from a message. `onRead` is called before the list gets more. */
async function readBefore(visit: Visit, id: number, onRead: () => void): Promise<void> {
  const page = await fetchPage(visit, { beforeId: id });
  if (page === null) return;
  onRead();
  const { addStretch } = useMessageStore.getState();
  addStretch(visit.dialogId, page.messages, { from: page.nextBeforeId ?? 0, to: id });
}

/** Brings a message that is older than those at hand, with a page of what was written before it and after. */
export async function readAround(visit: Visit, messageId: number): Promise<void> {
  const page = await fetchPage(visit, { beforeId: messageId + 1 });
  if (page === null) return;
  const message = page.messages.find(({ id }) => id === messageId);
  const { nextBeforeId } = dialogEntry(visit.dialogId);
  if (message && nextBeforeId !== null) await readAfter(visit, message, nextBeforeId);
  // On its own it would stand over a gap, and what comes in there would take it out of sight.
  if (!visit.isCurrent()) return;
  const stretch = { from: page.nextBeforeId ?? 0, to: messageId };
  useMessageStore.getState().addStretch(visit.dialogId, page.messages, stretch);
}

/** Adds a page of what is missing before a message: next to whoever reads above the gap, or below it. */
export async function fillGap(
  visit: Visit,
  messageId: number,
  readsAbove: boolean,
  onReadBack: () => void,
): Promise<void> {
  const { items } = dialogEntry(visit.dialogId);
  const above = items.findLast(({ id }) => id > 0 && id < messageId);
  if (readsAbove && above !== undefined) await readAfter(visit, above, messageId);
  else await readBefore(visit, messageId, onReadBack);
}
