import { listedDialog } from '@/api/listedDialog';
import type { DialogType } from '@/contract/dialogs';
import { hasGroupKeys } from '@/crypto/group/groupStateStore';
import { describeStorageFailure } from '@/crypto/identity/keyStorageFailure';
import { hasOpenedAny } from '@/crypto/replay';
import { findAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { text } from '@/i18n/text';
import { isPositiveId } from '@/lib/ids';
import { notVerified } from '@/messaging/send/sendError';
import { dialogEntry } from '@/messaging/store/messageStore';
import { requireSession } from '@/session/session';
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

/** A device that can keep nothing can still send. */
async function fromDevice<T>(read: () => Promise<T>): Promise<T | null> {
  try {
    return await read();
  } catch (error) {
    if (isStorageRefused(error)) return null;
    throw notVerified(describeStorageFailure(error));
  }
}

/** Whether this device has anything from there that was sealed, or keys for it. A channel has neither. */
async function wasEncrypted(userId: number, dialogId: number): Promise<boolean> {
  const messages = [listedDialog(dialogId)?.lastMessage, ...dialogEntry(dialogId).items];
  return (
    messages.some((message) => message?.e2eeProtocol) ||
    (await hasOpenedAny(userId, dialogId)) ||
    (await hasGroupKeys(userId, dialogId))
  );
}

/**
 * Only the server says what a conversation is, and with whom. It could have a message to a contact sent in
 * the clear, by calling the conversation a channel, or sealed for a stranger of the same name. So what it said
 * when something private was first sent there holds for good, and before that, it is a channel only where nothing
 * speaks against it.
 */
async function hasSameReaders(userId: number, conversation: Audience): Promise<boolean> {
  const readers = readersOf(conversation);
  if (readers === null) return true;
  const { dialogId } = conversation;
  const name = `readers.${dialogId}`;
  const known = await fromDevice(() => findAppSecret(userId, name));
  if (known !== null) return known === readers;
  if (readers === 'channel') return !(await fromDevice(() => wasEncrypted(userId, dialogId)));
  await setAppSecret(userId, name, readers).catch(() => undefined);
  return true;
}

/**
 * For whoever begins a conversation: they have chosen who reads it, before the server calls it anything. Never for one
 * that was merely seen: a wrong note would keep people from writing there for good.
 */
export async function noteReaders(userId: number, conversation: Audience): Promise<void> {
  try {
    requireSession(userId);
    await hasSameReaders(userId, conversation);
  } catch {
    // It has begun, whether or not this device can remember that.
  }
}

/** Fails when the server names other readers than before. */
export async function requireSameReaders(userId: number, target: Audience): Promise<void> {
  if (await hasSameReaders(userId, target)) return;
  throw notVerified(
    text('The server says that others than before can read this chat. Nothing was sent.'),
  );
}
