import { listedDialog } from '@/api/listedDialog';
import type { DialogDetail, DialogSummary, DialogType } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { hasGroupKeys } from '@/crypto/group/groupStateStore';
import { describeStorageFailure } from '@/crypto/identity/keyStorageFailure';
import { findSenders } from '@/crypto/replay';
import { findAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { text } from '@/i18n/text';
import { isPositiveId } from '@/lib/ids';
import { notVerified } from '@/messaging/send/sendError';
import { dialogEntry } from '@/messaging/store/messageStore';
import { isSignedIn } from '@/session/session';
import { isStorageRefused } from '@/storage/storageFailure';

/** A conversation as the server tells who reads it. */
export interface Audience {
  dialogId: number;
  dialogType: DialogType;
  /** The other person of a direct conversation; the own account in Saved Messages. */
  peerUserId?: number | null;
}

export const audienceOf = (
  { dialogId, type = 'direct', savedMessages, participant }: DialogSummary | DialogDetail,
  me: number,
) => ({
  dialogId,
  dialogType: type,
  peerUserId: savedMessages ? me : participant?.id,
});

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

/** What somebody has sealed in a conversation, as far as it is known. */
type Sealed = Partial<Pick<ChatMessage, 'senderId' | 'e2eeProtocol'>>;

/** Whether it can be from there, as far as it says. */
export function canHold(
  { dialogType, peerUserId }: Audience,
  { senderId, e2eeProtocol }: Sealed,
  me: number,
): boolean {
  if (dialogType === 'channel') return false;
  if (dialogType === 'group') return e2eeProtocol !== 'OMR1';
  const isTheirs = !senderId || !peerUserId || senderId === me || senderId === peerUserId;
  return isTheirs && e2eeProtocol !== 'OGS1';
}

/** All that this device has from there that was sealed, or keys for it. */
export async function findSealed(userId: number, dialogId: number): Promise<Sealed[]> {
  const listed = listedDialog(dialogId)?.lastMessage ?? [];
  const messages = [listed, dialogEntry(dialogId).items].flat();
  const senders = await fromDevice(() => findSenders(userId, dialogId));
  const hasKeys = await fromDevice(() => hasGroupKeys(userId, dialogId));
  return [
    ...messages.filter(({ e2eeEncrypted, e2eeProtocol }) => e2eeEncrypted || e2eeProtocol),
    ...(senders ?? []).map((senderId) => ({ senderId })),
    ...(hasKeys ? [{ e2eeProtocol: 'OGS1' as const }] : []),
  ];
}

/** Whether the list, which is another answer of the server, says the same. */
function isListedSo({ dialogId, dialogType, peerUserId }: Audience, me: number): boolean {
  const row = listedDialog(dialogId);
  if (row === undefined) return true;
  const listed = audienceOf(row, me);
  if (listed.dialogType !== 'direct') return listed.dialogType === dialogType;
  return dialogType === 'direct' && (listed.peerUserId ?? peerUserId) === peerUserId;
}

/**
 * Only the server says what a conversation is, and with whom. It could have a message to a contact sent in the clear,
 * by calling the conversation a channel, or sealed for a stranger of the same name. So what it said when something
 * private was first sent there holds for good, and before that, what it says holds only where nothing speaks against it.
 */
async function hasSameReaders(
  userId: number,
  conversation: Audience,
  { isNoted }: { isNoted: boolean },
): Promise<boolean> {
  const readers = readersOf(conversation);
  if (readers === null) return true;
  const { dialogId } = conversation;
  const name = `readers.${dialogId}`;
  const known = await fromDevice(() => findAppSecret(userId, name));
  if (known !== null) return known === readers;
  if (!isListedSo(conversation, userId)) return false;
  const sealed = await findSealed(userId, dialogId);
  if (!sealed.every((each) => canHold(conversation, each, userId))) return false;
  if (isNoted && readers !== 'channel') {
    await setAppSecret(userId, name, readers).catch(() => undefined);
  }
  return true;
}

function otherReaders() {
  return notVerified(
    text('The server says that others than before can read this chat. Nothing was sent.'),
  );
}

/** Fails when the server names other readers than before. For whatever is sent there. */
export async function requireSameReaders(userId: number, target: Audience): Promise<void> {
  if (!(await hasSameReaders(userId, target, { isNoted: true }))) throw otherReaders();
}

/** The same for what comes from there: a wrong note would keep people from writing there for good. */
export async function checkReaders(userId: number, source: Audience): Promise<void> {
  if (!(await hasSameReaders(userId, source, { isNoted: false }))) throw otherReaders();
}

/** For whoever begins a conversation: they have chosen who reads it, before the server calls it anything. */
export async function noteReaders(userId: number, conversation: Audience): Promise<void> {
  if (!isSignedIn(userId)) return;
  const note = hasSameReaders(userId, conversation, { isNoted: true });
  // It has begun, whether or not this device can remember that.
  if (!(await note.catch(() => true))) throw otherReaders();
}
