import type { ChatMessage } from '@/contract/messages';
import type { CurrentUser } from '@/contract/users';
import { timeOf } from '@/lib/timeOf';
import { useMessageStore } from './messageStore';

let lastMoment = 0;
/** Of this page. A tab beside it may have begun earlier, and have made something later. */
const ownMoments = new Set<number>();

/** Now, but later than any before: two messages of one millisecond are two rows, in the order of sending. */
export function nextMoment(): number {
  lastMoment = Math.max(lastMoment + 1, Date.now());
  ownMoments.add(lastMoment);
  return lastMoment;
}

/** What an earlier page has left to be sent goes first, though the clock was ahead when it was written. */
export function goOnAfter(moment: number): void {
  lastMoment = Math.max(lastMoment, moment);
}

/** Whether another page made this message, which the server does not have. */
export function isLeftBehind({ id }: Pick<ChatMessage, 'id'>): boolean {
  return id <= 0 && !ownMoments.has(-id);
}

/** A slow clock must not put a message above the one that it answers. */
export function timeInConversation(dialogId: number, moment: number): string {
  const newest = useMessageStore.getState().byDialog[dialogId]?.items.at(-1);
  const newestTime = timeOf(newest?.createdAt);
  return new Date(Math.max(moment, newestTime + 1)).toISOString();
}

type Author = Pick<CurrentUser, 'id' | 'username' | 'displayName' | 'avatarUrl' | 'platformRole'>;

/** A message as the conversation shows it until the server's copy replaces it. */
export function createLocalMessage(
  author: Author,
  operationId: string,
  fields: Pick<ChatMessage, 'dialogId' | 'type'> & Partial<ChatMessage>,
): ChatMessage {
  const moment = nextMoment();
  const now = timeInConversation(fields.dialogId, Date.now());
  return {
    id: -moment,
    senderId: author.id,
    content: '',
    fileUrl: null,
    fileName: null,
    fileSize: null,
    payload: null,
    replyTo: null,
    forwardedFrom: null,
    createdAt: now,
    deliveredAt: now,
    operationId,
    seenAt: null,
    isRead: false,
    sender: {
      username: author.username,
      displayName: author.displayName ?? author.username,
      avatarUrl: author.avatarUrl,
      publicKey: null,
      platformRole: author.platformRole,
    },
    e2eeEncrypted: false,
    e2eeIv: null,
    e2eeHmac: null,
    e2eePqEnvelope: null,
    e2eeSenderPublicKeyAtSend: null,
    e2eePeerPublicKeyAtSend: null,
    e2eeSenderPqPublicKeyAtSend: null,
    e2eePeerPqPublicKeyAtSend: null,
    isDeleted: false,
    deletedAt: null,
    editedAt: null,
    reactions: {},
    _tempId: operationId,
    _status: 'sending',
    ...fields,
  };
}
