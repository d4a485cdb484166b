import type { ChatMessage } from '@/contract/messages';
import {
  encodePrivateControlPayload,
  encodePrivateTextPayload,
} from '@/crypto/protocol/privatePayload';
import { getMessage } from '@/messaging/api/messages';
import { sealForPeer } from '@/messaging/send/sealOutgoing';
import { addTestMessages } from './conversations';
import { actAs, type Person } from './people';

/** The body of a message that shows nothing by itself. */
export const reactionTo = (targetMessageId: number, emoji = '👍') =>
  encodePrivateControlPayload({
    kind: 'reaction',
    targetMessageId,
    emoji,
    active: true,
    at: Date.now(),
  });

/** What the server stores of a message that `from` writes to `to`; from then on this page is `from`'s. */
export async function writeMessage(
  from: Person,
  to: Person,
  body: string,
  operationId: string = crypto.randomUUID(),
) {
  await actAs(from);
  const target = {
    dialogId: 0,
    dialogType: 'direct' as const,
    peerUserId: to.userId,
    peerPublicKey: to.identity.publicKeyB64,
    peerPqPublicKey: to.pqPublicKeyB64,
  };
  const inner = body.startsWith('OMP1:') ? body : encodePrivateTextPayload({ body });
  const { row, payload } = await sealForPeer(from.userId, target, inner, operationId);
  const { e2eeSelfCopy = null, e2eeRecipientCopy = null } = payload;
  return { ...row, e2eeSelfCopy, e2eeRecipientCopy, operationId };
}

type StoredFields = Awaited<ReturnType<typeof writeMessage>>;

/** Puts a message on the server; gives it as `reader` gets it, whose page this is from then on. */
export async function deliver(
  dialogId: number,
  from: Person,
  reader: Person,
  fields: Partial<StoredFields>,
): Promise<ChatMessage> {
  const [id = 0] = await addTestMessages(dialogId, from.userId, [fields]);
  await actAs(reader);
  return getMessage(id);
}
