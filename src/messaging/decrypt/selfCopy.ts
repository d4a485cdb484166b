import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { decryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { isRecord } from '@/lib/isRecord';

const optional = (value: unknown): value is string | null | undefined =>
  value === undefined || value === null || typeof value === 'string';

/**
 * The text of the copy that a sender makes of an own message (`e2eeSelfCopy`); null when it cannot be
 * opened. `publicKeyAtSend` is the own identity key that it was made for, else the current one.
 */
export async function openSelfCopy(
  copy: string,
  publicKeyAtSend?: string | null,
): Promise<string | null> {
  const { privateKey, publicKeyB64, pqSecretKeyB64 } = useE2eeStore.getState();
  const ownKey = publicKeyAtSend || publicKeyB64;
  if (privateKey === null || !ownKey) return null;
  try {
    const value: unknown = JSON.parse(copy);
    if (!isRecord(value) || value.v !== 1) return null;
    const { content, iv, hmac, pqEnvelope } = value;
    if (typeof content !== 'string' || typeof iv !== 'string') return null;
    if (!optional(hmac) || !optional(pqEnvelope)) return null;
    if (pqEnvelope && !pqSecretKeyB64) return null;
    const pq =
      pqEnvelope && pqSecretKeyB64
        ? { envelope: pqEnvelope, secretKeyB64: pqSecretKeyB64, role: 'peer' as const }
        : null;
    return await decryptMessage({ content, iv, hmac }, privateKey, ownKey, pq);
  } catch {
    return null;
  }
}
