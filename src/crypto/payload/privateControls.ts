/*
 * Takes a decrypted payload and, when it is a control event, applies it to local storage. The text
 * is decoded first. A text payload, or none at all, is reported as not consumed, while a control
 * goes on by its kind: into the stored reactions, or into a sealed row for the peer's delivery
 * token. The sender comes from the context and not from the payload, so a peer can write only
 * under their own id.
 */
import { decodePrivatePayload, type PrivateControl } from '@/crypto/protocol/privatePayload';
import { vaultStores } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';
import { storePrivateReaction } from './privateReactions';

interface ControlContext {
  myId: number;
  dialogId: number;
  /** Who sent the decrypted message; never a value from its payload. */
  authenticatedSenderId: number;
}

type ControlOutcome =
  { status: 'applied'; changed: boolean } | { status: 'rejected'; reason: string };

interface DeliveryTokenRow {
  /** `<account>:<peer>:delivery-token` */
  id: string;
  userId: number;
  updatedAt: number;
}

/** The latest token of each peer. */
const deliveryTokens = sealedStore<DeliveryTokenRow, string, 'id'>({
  store: vaultStores.peerSecrets,
  purpose: 'peer-secrets',
  id: ({ id }) => id,
  // Drops the account before the first colon: `7:9:delivery-token` gives `9:delivery-token`.
  context: ({ id }) => id.slice(id.indexOf(':') + 1),
  isText: true,
  isValid: (value) => typeof value === 'string',
});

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
      // `changed` is false when an event as late or later was stored already; the control still
      // counts as applied.
      return { status: 'applied', changed };
    }
    case 'delivery-token': {
      const id = `${myId}:${authenticatedSenderId}:delivery-token`;
      await deliveryTokens.write({ id, userId: myId, updatedAt: Date.now() }, control.token);
      return { status: 'applied', changed: true };
    }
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
  // Null from the decoder ends here too, and the caller keeps the text.
  if (decoded?.type !== 'ctrl') return { consumed: false };
  const { type: _, ...control } = decoded;
  return { consumed: true, outcome: await applyPrivateControl(context, control) };
}
