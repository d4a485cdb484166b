/*
 * Answers whether a contact has a named capability, on the word of a statement verified with the
 * contact's signing key. A question first looks into a cache by user and peer; otherwise the key
 * is found, and the statement is fetched, verified, checked for this peer and recorded. Two
 * alarming error codes reach the caller, while other failures become a plain no.
 */
import {
  checkPeerCapability,
  getPeerIdentityPin,
  recordPeerCapability,
} from '@/crypto/direct/peerPins';
import { createSession } from '@/crypto/direct/sessions';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { getCapabilityStatement } from '@/crypto/keyServer';
import {
  CapabilityError,
  type CapabilityName,
  type CapabilityStatement,
  hasCapability,
  verifyCapabilityStatement,
} from '@/crypto/protocol/capabilities';
import { text } from '@/i18n/text';

const FRESH_MS = 5 * 60_000;

const cache = new Map<string, { statement: CapabilityStatement | null; fetchedAt: number }>();

function parseStatement(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    throw new CapabilityError(
      text('This contact’s capability statement is malformed'),
      'CAPABILITY_MALFORMED',
    );
  }
}

/** Of somebody who wrote first, only their published prekeys tell it: a session that nobody saves learns it from them. */
async function signingKeyOf(userId: number, peerId: number): Promise<string | null> {
  const pin = await getPeerIdentityPin(userId, peerId);
  const { privateKey, publicKeyB64 } = useE2eeStore.getState();
  // Without a pin the result is null, and a pin that has a signing key gives it at once. Only a
  // pin lacking the key, with the own keys at hand, goes on to create a session.
  if (pin === undefined || pin.signingPublicKey || !privateKey || !publicKeyB64) {
    return pin?.signingPublicKey ?? null;
  }
  const keys = { privateKey, publicKeyB64 };
  return (await createSession(keys, userId, peerId, { omitOneTimePrekeys: true })).peerSigningKey;
}

async function fetchStatement(userId: number, peerId: number): Promise<CapabilityStatement | null> {
  const signingKey = await signingKeyOf(userId, peerId);
  if (!signingKey) return null;
  const { capabilities } = await getCapabilityStatement(peerId);
  if (!capabilities) return null;
  const statement = await verifyCapabilityStatement(signingKey, peerId, {
    statement: parseStatement(capabilities.statement),
    signature: capabilities.signature,
  });
  // The check comes before the record, so a statement that it rejects by throwing is neither
  // recorded nor cached.
  await checkPeerCapability(userId, peerId, statement);
  await recordPeerCapability(userId, peerId, statement);
  return statement;
}

/** What a contact's devices accept, as the contact signed it; null when nothing is published or nobody is pinned. */
async function fetchVerifiedCapabilities(
  userId: number,
  peerId: number,
): Promise<CapabilityStatement | null> {
  const key = `${userId}:${peerId}`;
  const known = cache.get(key);
  if (known && Date.now() - known.fetchedAt < FRESH_MS) return known.statement;
  const statement = await fetchStatement(userId, peerId);
  // A null is cached too, so a contact without a statement is not asked about again for five
  // minutes. An error skips this line, and the next call tries anew.
  cache.set(key, { statement, fetchedAt: Date.now() });
  return statement;
}

const alarming = new Set(['CAPABILITY_ROLLBACK', 'CAPABILITY_DOWNGRADE']);

/** Fails only when the contact's statement is older or weaker than what was seen before. */
export async function hasVerifiedCapability(
  userId: number,
  peerId: number,
  name: CapabilityName,
): Promise<boolean> {
  try {
    return hasCapability(await fetchVerifiedCapabilities(userId, peerId), name);
  } catch (error) {
    if (error instanceof CapabilityError && alarming.has(error.code)) throw error;
    return false;
  }
}
