import type { DialogType } from '@/contract/dialogs';
import { describeStorageFailure } from '@/crypto/identity/keyStorageFailure';
import { findAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { text } from '@/i18n/text';
import { isPositiveId } from '@/lib/ids';
import { notVerified } from '@/messaging/send/sendError';
import { isStorageRefused } from '@/storage/storageFailure';

/** A conversation as the server tells who reads it. */
export interface Audience {
  dialogId: number;
  dialogType: DialogType;
  /** The other person of a direct conversation; the own account in Saved Messages. */
  peerUserId?: number | null;
}

/** Null while it is not known who that is: nothing private can be sent then. */
function readersOf({ dialogType, peerUserId }: Audience): string | null {
  if (dialogType !== 'direct') return dialogType;
  return isPositiveId(peerUserId) ? `direct:${peerUserId}` : null;
}

async function readersBefore(userId: number, name: string): Promise<string | null> {
  try {
    return await findAppSecret(userId, name);
  } catch (error) {
    // A device that can keep nothing can still send.
    if (isStorageRefused(error)) return null;
    throw notVerified(describeStorageFailure(error));
  }
}

/**
 * Only the server says what a conversation is, and with whom. It could have a message to a contact sent in
 * the clear, by calling the conversation a channel, or sealed for a stranger of the same name. So what it said
 * when something private was first sent there holds for good.
 */
async function hasSameReaders(userId: number, conversation: Audience): Promise<boolean> {
  const readers = readersOf(conversation);
  if (readers === null) return true;
  const name = `readers.${conversation.dialogId}`;
  const known = await readersBefore(userId, name);
  if (known !== null) return known === readers;
  if (readers !== 'channel') await setAppSecret(userId, name, readers).catch(() => undefined);
  return true;
}

/** Fails when the server names other readers than before. */
export async function requireSameReaders(userId: number, target: Audience): Promise<void> {
  if (await hasSameReaders(userId, target)) return;
  throw notVerified(
    text('The server says that others than before can read this chat. Nothing was sent.'),
  );
}
