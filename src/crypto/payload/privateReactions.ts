import type { MessageReactions } from '@/contract/messages';
import { withCryptoLock } from '@/crypto/cryptoLock';
import {
  openLocalJson,
  sealLocalJson,
  type VaultSealedRecord,
  vaultRequest,
  vaultStores,
} from '@/storage/localVault';

const PURPOSE = 'private-reactions';

/** The latest event of one person for one emoji on one message. */
interface PrivateReaction {
  dialogId: number;
  messageId: number;
  reactorId: number;
  emoji: string;
  active: boolean;
  at: number;
}

interface PrivateReactionRecord extends VaultSealedRecord {
  id: string;
  userId: number;
  dialogKey: string;
}

type ReactionsListener = (userId: number, dialogId: number) => void;

const listeners = new Set<ReactionsListener>();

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

/** Keeps the event unless one as late or later is there; answers whether it was kept. */
export async function storePrivateReaction({
  userId,
  ...reaction
}: PrivateReaction & { userId: number }): Promise<boolean> {
  const { dialogId, messageId, reactorId, emoji, active, at } = reaction;
  const context = `${dialogId}:${messageId}:${reactorId}:${emoji}`;
  const id = `${userId}:${context}`;
  // Two events that arrive together would otherwise both beat the stored one, and the earlier might stay.
  const kept = await withCryptoLock(`reactions:${userId}:${dialogId}`, async () => {
    const stored = await readPrivateReactionRecord(id, userId);
    if (stored !== null && stored.at >= at) return false;
    const value: PrivateReaction = { dialogId, messageId, reactorId, emoji, active, at };
    const record: PrivateReactionRecord = {
      id,
      userId,
      dialogKey: `${userId}:${dialogId}`,
      ...(await sealLocalJson(userId, PURPOSE, context, value)),
    };
    await vaultRequest(vaultStores.privateReactions, 'readwrite', (store) => store.put(record));
    return true;
  });
  if (kept) notifyPrivateReactionsChanged(userId, dialogId);
  return kept;
}

async function openPrivateReactionRecord(
  record: PrivateReactionRecord,
): Promise<PrivateReaction | null> {
  // The emoji comes last in the id, since it may hold colons itself.
  const context = record.id.slice(record.id.indexOf(':') + 1);
  try {
    const corrupt = 'Private reaction is corrupt';
    return (await openLocalJson(
      record.userId,
      PURPOSE,
      context,
      record,
      corrupt,
    )) as PrivateReaction;
  } catch {
    return null;
  }
}

async function readPrivateReactionRecord(
  id: string,
  userId: number,
): Promise<PrivateReaction | null> {
  const record: PrivateReactionRecord | undefined = await vaultRequest(
    vaultStores.privateReactions,
    'readonly',
    (store) => store.get(id),
  );
  return record?.userId === userId ? openPrivateReactionRecord(record) : null;
}

/** The active reactions of a conversation, by message. */
export async function readPrivateReactions(
  userId: number,
  dialogId: number,
): Promise<Record<number, MessageReactions>> {
  const records: PrivateReactionRecord[] = await vaultRequest(
    vaultStores.privateReactions,
    'readonly',
    (store) => store.index('dialogKey').getAll(`${userId}:${dialogId}`),
  );
  const opened = await Promise.all(records.map(openPrivateReactionRecord));
  const byMessage = new Map<number, Map<string, Set<number>>>();
  for (const reaction of opened) {
    if (!reaction?.active) continue;
    const { messageId, emoji, reactorId } = reaction;
    const byEmoji = byMessage.get(messageId) ?? new Map<string, Set<number>>();
    byMessage.set(messageId, byEmoji);
    byEmoji.set(emoji, (byEmoji.get(emoji) ?? new Set()).add(reactorId));
  }
  // Through entries: the emoji is a text that somebody else chose, such as "__proto__".
  return Object.fromEntries(
    [...byMessage].map(([messageId, byEmoji]) => {
      const reactions = [...byEmoji].map(([emoji, reactors]) => {
        const userIds = [...reactors];
        return [emoji, { count: userIds.length, userIds }] as const;
      });
      return [messageId, Object.fromEntries(reactions)];
    }),
  );
}
