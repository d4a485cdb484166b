import type { MessageReactions } from '@/contract/messages';
import { withCryptoLock } from '@/crypto/cryptoLock';
import { isRecord } from '@/lib/isRecord';
import { vaultStores } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';

/** The latest event of one person for one emoji on one message. */
interface PrivateReaction {
  dialogId: number;
  messageId: number;
  reactorId: number;
  emoji: string;
  active: boolean;
  at: number;
}

interface ReactionRow {
  /** `<account>:<dialog>:<message>:<person>:<emoji>`. The emoji comes last, since it may hold colons itself. */
  id: string;
  userId: number;
  dialogKey: string;
}

const reactions = sealedStore<ReactionRow, PrivateReaction, 'id'>({
  store: vaultStores.privateReactions,
  purpose: 'private-reactions',
  id: ({ id }) => id,
  context: ({ id }) => id.slice(id.indexOf(':') + 1),
  isValid: (value): value is PrivateReaction => isRecord(value),
});

type ReactionsListener = (userId: number, dialogId: number) => void;

const listeners = new Set<ReactionsListener>();
/** A message is opened once: the tab that does it tells all that show its conversation. */
const otherTabs = new BroadcastChannel('osmire-reactions');
otherTabs.onmessage = ({ data }: MessageEvent<Parameters<ReactionsListener>>) =>
  notifyPrivateReactionsChanged(...data);

export function onPrivateReactionsChanged(listener: ReactionsListener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

function notifyPrivateReactionsChanged(userId: number, dialogId: number): void {
  for (const listener of [...listeners]) {
    try {
      listener(userId, dialogId);
    } catch {
      // The reaction is stored, whatever a listener makes of it.
    }
  }
}

type ReactionPlace = Pick<PrivateReaction, 'dialogId' | 'messageId' | 'reactorId' | 'emoji'> & {
  userId: number;
};

const rowId = ({ userId, dialogId, messageId, reactorId, emoji }: ReactionPlace) =>
  [userId, dialogId, messageId, reactorId, emoji].join(':');

/** One that cannot be read any more gives way to the next. */
async function readReaction(userId: number, id: string): Promise<PrivateReaction | undefined> {
  const row = await reactions.readRow({ userId, id });
  return row && reactions.open(row).catch(() => undefined);
}

/**
 * The date of the next event there. It is later than that of the one before, which may come from a device whose clock is
 * ahead: nobody could take that back.
 */
export async function nextReactionTime(place: ReactionPlace): Promise<number> {
  const latest = await readReaction(place.userId, rowId(place));
  return Math.max(Date.now(), (latest?.at ?? 0) + 1);
}

/** Keeps the event unless one as late or later is there; answers whether it was kept. */
export async function storePrivateReaction({
  userId,
  ...reaction
}: PrivateReaction & { userId: number }): Promise<boolean> {
  const { dialogId, messageId, reactorId, emoji, active, at } = reaction;
  const id = rowId({ userId, ...reaction });
  // Two events that arrive together would otherwise both beat the stored one, and the earlier might stay.
  const kept = await withCryptoLock(`reactions:${userId}:${dialogId}`, async () => {
    const stored = await readReaction(userId, id);
    if (stored !== undefined && stored.at >= at) return false;
    const value: PrivateReaction = { dialogId, messageId, reactorId, emoji, active, at };
    await reactions.write({ id, userId, dialogKey: `${userId}:${dialogId}` }, value);
    return true;
  });
  if (kept) {
    notifyPrivateReactionsChanged(userId, dialogId);
    otherTabs.postMessage([userId, dialogId]);
  }
  return kept;
}

/** The active reactions of a conversation, by message. */
export async function readPrivateReactions(
  userId: number,
  dialogId: number,
): Promise<Record<number, MessageReactions>> {
  const opened = await reactions.readAll(userId, {
    among: { index: 'dialogKey', key: `${userId}:${dialogId}` },
  });
  const byMessage = new Map<number, Map<string, Set<number>>>();
  for (const { value: reaction } of opened) {
    if (!reaction.active) continue;
    const { messageId, emoji, reactorId } = reaction;
    const byEmoji = byMessage.get(messageId) ?? new Map<string, Set<number>>();
    byMessage.set(messageId, byEmoji);
    byEmoji.set(emoji, (byEmoji.get(emoji) ?? new Set()).add(reactorId));
  }
  // Through entries: the emoji is a text that somebody else chose, such as "__proto__".
  return Object.fromEntries(
    [...byMessage].map(([messageId, byEmoji]) => {
      const counted = [...byEmoji].map(([emoji, reactors]) => {
        const userIds = [...reactors];
        return [emoji, { count: userIds.length, userIds }] as const;
      });
      return [messageId, Object.fromEntries(counted)];
    }),
  );
}
