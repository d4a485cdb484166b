import { dropCachedTexts } from '@/messaging/decrypt/plaintextCache';
import { whenAccountLeaves } from '@/session/accounts';
import { type DialogMessages, useMessageStore } from './messageStore';
import { newestConversations, withoutOlder } from './savedMessages';

const KEPT_MESSAGES = 180;
/** Cut with every single arrival, the whole list would be copied once more each time. */
const SLACK = 60;
/** A reading place with more messages behind it is given up. */
const FARTHEST_PLACE = 1000;
const KEPT_CONVERSATIONS = 40;

/** How many screens show a conversation. */
const shown = new Map<number, number>();
/** Where somebody stopped reading, by conversation; the one that was left last comes last. */
const left = new Map<number, number>();

whenAccountLeaves(() => left.clear());

const isUnsent = ({ id }: { id: number }) => id <= 0;

function release(entry: DialogMessages, readFrom: number, slack: number): DialogMessages {
  const { items } = entry;
  if (items.length <= KEPT_MESSAGES + slack) return entry;
  // Whoever comes back goes on reading in the same place.
  const place = items.findIndex(({ id }) => id === readFrom);
  const behind = place < 0 ? 0 : items.length - place;
  const released = withoutOlder(
    entry,
    behind > FARTHEST_PLACE ? KEPT_MESSAGES : Math.max(KEPT_MESSAGES, behind),
  );
  if (released === entry) return entry;
  // A message that was refused stands here alone.
  const unsent = items.slice(0, -released.items.length).filter(isUnsent);
  return { ...released, items: [...unsent, ...released.items] };
}

/**
 * Gives back the memory of old messages that nobody looks at; the server has them. Without this a page that stays open
 * would hold everything that has ever been read or has arrived in it.
 */
export function releaseMessages(dialogId: number, slack = SLACK): void {
  if (shown.has(dialogId)) return;
  const { byDialog } = useMessageStore.getState();
  const entry = byDialog[dialogId];
  if (entry === undefined) return;
  const released = release(entry, left.get(dialogId) ?? 0, slack);
  if (released === entry) return;
  useMessageStore.setState({ byDialog: { ...byDialog, [dialogId]: released } });
  const kept = new Set(released.items);
  dropCachedTexts(entry.items.filter((message) => !kept.has(message)));
}

/** Whole conversations that were left long ago, except those that the device keeps for the next start. */
function releaseConversations(): void {
  if (left.size <= KEPT_CONVERSATIONS) return;
  const { byDialog, clearDialog } = useMessageStore.getState();
  const saved = new Set(newestConversations(byDialog).map(([dialogId]) => Number(dialogId)));
  for (const dialogId of [...left.keys()].slice(0, -KEPT_CONVERSATIONS)) {
    if (shown.has(dialogId) || saved.has(dialogId)) continue;
    if (byDialog[dialogId]?.items.some(isUnsent)) continue;
    left.delete(dialogId);
    dropCachedTexts(byDialog[dialogId]?.items ?? []);
    clearDialog(dialogId);
  }
}

/** Keeps all messages of a conversation until the returned function is called. */
export function holdMessages(dialogId: number): () => void {
  shown.set(dialogId, (shown.get(dialogId) ?? 0) + 1);
  return () => {
    const others = (shown.get(dialogId) ?? 1) - 1;
    if (others > 0) {
      shown.set(dialogId, others);
      return;
    }
    shown.delete(dialogId);
    const readFrom = left.get(dialogId) ?? 0;
    left.delete(dialogId);
    left.set(dialogId, readFrom);
    releaseMessages(dialogId, 0);
    releaseConversations();
  };
}

/** Null stands for the newest message. */
export function noteReadingPlace(dialogId: number, messageId: number | null): void {
  left.set(dialogId, messageId ?? 0);
}
