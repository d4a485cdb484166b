/*
 * Seals text with the account's own key pair as both sender and recipient, and opens it again. The
 * result is a JSON string whose `v` and `self` marks tell it from other text. The post-quantum
 * keys come from the store at the time of each call, the classical ones from the caller.
 */
import { decryptMessage, encryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { isRecord } from '@/lib/isRecord';
import { useE2eeStore } from './e2eeStore';

interface SelfEnvelope {
  v: 1;
  self: true;
  content: string;
  iv: string;
  hmac: string | null;
  pqEnvelope?: string;
}

/** For payloads that the account's own devices read, and nobody else. */
export async function sealForSelf(
  privateKey: CryptoKey,
  publicKeyB64: string,
  text: string,
): Promise<string> {
  const { pqPublicKeyB64 } = useE2eeStore.getState();
  // The account is its own peer, so one key fills both roles. Without a key, null is passed and no
  // post-quantum keys are used.
  const pq = pqPublicKeyB64 && {
    senderPublicKeyB64: pqPublicKeyB64,
    peerPublicKeyB64: pqPublicKeyB64,
  };
  const sealed = await encryptMessage(text, privateKey, publicKeyB64, pq || null);
  const { content, iv, hmac, pqEnvelope } = sealed;
  const envelope: SelfEnvelope = { v: 1, self: true, content, iv, hmac };
  if (pqEnvelope !== undefined) envelope.pqEnvelope = pqEnvelope;
  return JSON.stringify(envelope);
}

function isSelfEnvelope(value: unknown): value is SelfEnvelope {
  return (
    isRecord(value) && value.v === 1 && value.self === true && typeof value.content === 'string'
  );
}

/**
 * Text that is not JSON answers false instead of throwing, so any message text can be tested.
 */
export function isSelfSealed(text: string): boolean {
  try {
    return isSelfEnvelope(JSON.parse(text));
  } catch {
    return false;
  }
}

export async function openSelfSealed(
  privateKey: CryptoKey,
  publicKeyB64: string,
  envelopeText: string,
): Promise<string> {
  const sealed: unknown = JSON.parse(envelopeText);
  // The type guard does not look at `iv` and lets an empty `content` pass, so both are checked
  // here.
  if (!isSelfEnvelope(sealed) || !sealed.content || !sealed.iv) {
    throw new Error('Unrecognised self envelope');
  }
  const { pqSecretKeyB64 } = useE2eeStore.getState();
  const { pqEnvelope } = sealed;
  const pq =
    pqEnvelope && pqSecretKeyB64
      ? { envelope: pqEnvelope, role: 'peer' as const, secretKeyB64: pqSecretKeyB64 }
      : null;
  return decryptMessage(sealed, privateKey, publicKeyB64, pq);
}
