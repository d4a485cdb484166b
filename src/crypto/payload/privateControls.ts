import { utf8Encode } from '@/lib/bytes';
import { sealLocal, vaultRequest, vaultStores } from '@/storage/localVault';
import { decodePrivatePayload, type PrivateControl } from './privatePayload';
import { storePrivateReaction } from './privateReactions';

interface ControlContext {
  myId: number;
  dialogId: number;
  /** Who sent the decrypted message; never a value from its payload. */
  authenticatedSenderId: number;
}

type ControlOutcome =
  { status: 'applied'; changed: boolean } | { status: 'rejected'; reason: string };

/** Keeps the latest token that a peer has sent. */
async function storeDeliveryToken(myId: number, peerId: number, token: string): Promise<void> {
  const context = `${peerId}:delivery-token`;
  const row = {
    id: `${myId}:${context}`,
    userId: myId,
    updatedAt: Date.now(),
    ...(await sealLocal(myId, 'peer-secrets', context, utf8Encode(token))),
  };
  await vaultRequest(vaultStores.peerSecrets, 'readwrite', (store) => store.put(row));
}

async function applyPrivateControl(
  { myId, dialogId, authenticatedSenderId }: ControlContext,
  control: PrivateControl,
): Promise<ControlOutcome> {
  switch (control.kind) {
    case 'reaction': {
      const { targetMessageId, emoji, active, at } = control;
      const changed = await storePrivateReaction({
        userId: myId,
        dialogId,
        messageId: targetMessageId,
        reactorId: authenticatedSenderId,
        emoji,
        active,
        at,
      });
      return { status: 'applied', changed };
    }
    case 'delivery-token':
      await storeDeliveryToken(myId, authenticatedSenderId, control.token);
      return { status: 'applied', changed: true };
    default:
      return { status: 'rejected', reason: 'Unsupported control event' };
  }
}

/** Applies the text when it is a control event. A malformed payload throws. */
export async function consumePrivateControl(
  context: ControlContext,
  plaintext: string,
): Promise<{ consumed: false } | { consumed: true; outcome: ControlOutcome }> {
  const decoded = decodePrivatePayload(plaintext);
  if (decoded?.type !== 'ctrl') return { consumed: false };
  const { type: _, ...control } = decoded;
  return { consumed: true, outcome: await applyPrivateControl(context, control) };
}
