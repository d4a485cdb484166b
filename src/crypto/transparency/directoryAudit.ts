import { apiGet } from '@/api/client';
import { isApiError } from '@/api/errors';
import type { DirectoryAnswer } from '@/contract/encryption';
import { withCryptoLock } from '@/crypto/cryptoLock';
import {
  readCanonicalLeaf,
  verifyDirectoryAnswer,
} from '@/crypto/protocol/transparency/directoryAnswer';
import {
  type DirectoryLeaf,
  DirectoryLeafError,
  type ExpectedIdentity,
} from '@/crypto/protocol/transparency/directoryLeaf';
import { hashLeaf, MerkleProofError } from '@/crypto/protocol/transparency/merkle';
import { base64Decode, base64Encode, constantTimeEqual } from '@/lib/bytes';
import { DirectoryContradictionError, loadTrustedHead, pinTrustedHead } from './trustedHead';

const REQUEST_TIMEOUT = 10_000;
const SILENCE = 30_000;
/** One lost answer says nothing about the others. */
const UNANSWERED_BEFORE_SILENCE = 3;
const MAX_HISTORY_STEPS = 128;
const NO_LEAF = base64Encode(new Uint8Array(32));

export type DirectoryAudit =
  | {
      status: 'confirmed';
      treeSize: number;
      /** Signing keys that the peer used before, when they were asked for. */
      historicalSigningKeys?: string[];
      /** When the present one took their place. */
      signingKeySince?: number;
      /** All entries of the peer, newest first, with the signing keys. */
      entries?: DirectoryLeaf[];
    }
  | { status: 'unpublished' }
  | { status: 'unavailable'; reason: string };

/** The user's latest entry, or the latest within the first `treeSize` entries of the log. */
export function lookupDirectoryEntry(userId: number, treeSize?: number): Promise<DirectoryAnswer> {
  const query = treeSize === undefined ? '' : `?treeSize=${treeSize}`;
  return apiGet(`/api/e2ee/kt/lookup/${userId}${query}`, {
    signal: AbortSignal.timeout(REQUEST_TIMEOUT),
  });
}

function getDirectoryConsistency(first: number, second: number): Promise<{ proof: string[] }> {
  return apiGet(`/api/e2ee/kt/consistency?first=${first}&second=${second}`, {
    signal: AbortSignal.timeout(REQUEST_TIMEOUT),
  });
}

/** A request that failed: it says nothing about the directory. */
class DirectoryUnavailable extends Error {}

let silentUntil = 0;
/** Requests in a row that nobody has answered. */
let unanswered = 0;

async function ask<Answer>(request: () => Promise<Answer>, otherwise: string): Promise<Answer> {
  // The key of a large group would wait for a directory that does not answer hundreds of times.
  if (Date.now() < silentUntil) throw new DirectoryUnavailable(otherwise);
  try {
    const answer = await request();
    unanswered = 0;
    if (answer) return answer;
  } catch (error) {
    if (isApiError(error)) throw new DirectoryUnavailable(error.serverCode ?? otherwise);
    unanswered += 1;
    if (unanswered >= UNANSWERED_BEFORE_SILENCE) silentUntil = Date.now() + SILENCE;
  }
  throw new DirectoryUnavailable(otherwise);
}

const lookup = (userId: number, treeSize?: number) =>
  ask(() => lookupDirectoryEntry(userId, treeSize), 'lookup failed');

/** Asks for what an audit begins with, before it is known whom to expect there. */
export function requestDirectoryEntry(userId: number): Promise<DirectoryAnswer> {
  const entry = lookup(userId);
  // The audit tells of a failure, unless there is none to make after all.
  entry.catch(() => undefined);
  return entry;
}

const badHistory = (message: string) => new DirectoryLeafError(message, 'OKT1_HISTORY_INVALID');

/** The entry that `later` names as the one before it; the hash ties it to the checked entry. */
async function readPreviousLeaf(later: DirectoryLeaf, answer: DirectoryAnswer, before: number) {
  const mismatch = 'Signing history does not match the trusted identity';
  let read: ReturnType<typeof readCanonicalLeaf>;
  try {
    read = readCanonicalLeaf(answer.leafData);
  } catch {
    throw badHistory(mismatch);
  }
  const { leaf, bytes } = read;
  const { leafIndex } = answer;
  if (
    !constantTimeEqual(await hashLeaf(bytes), base64Decode(later.previousLeafHash)) ||
    leaf.userId !== later.userId ||
    leaf.seq !== later.seq - 1 ||
    !Number.isSafeInteger(leafIndex) ||
    leafIndex < 0 ||
    leafIndex >= before
  ) {
    throw badHistory(mismatch);
  }
  return leaf;
}

async function collectHistory(latest: DirectoryLeaf, latestIndex: number) {
  const entries = [latest];
  let leaf = latest;
  let index = latestIndex;
  for (let step = 0; leaf.seq > 1; step += 1) {
    if (step >= MAX_HISTORY_STEPS || index <= 0) {
      throw new DirectoryLeafError('Signing history is incomplete', 'OKT1_HISTORY_INCOMPLETE');
    }
    const answer = await lookup(leaf.userId, index);
    leaf = await readPreviousLeaf(leaf, answer, index);
    index = answer.leafIndex;
    entries.push(leaf);
  }
  if (leaf.previousLeafHash !== NO_LEAF) throw badHistory('Signing history has no valid genesis');
  // Not what stands between two entries of the present key: the directory could slip a key of its own in there.
  const present = entries.findLastIndex(({ signingKey }) => signingKey === latest.signingKey);
  const earlier = entries.slice(present + 1).map(({ signingKey }) => signingKey);
  const historicalSigningKeys = [...new Set(earlier)];
  return { historicalSigningKeys, signingKeySince: entries[present]?.issuedAt, entries };
}

interface AuditOptions {
  includeSigningHistory?: boolean;
  entry?: Promise<DirectoryAnswer>;
}

async function audit(
  ownUserId: number,
  expected: ExpectedIdentity,
  { includeSigningHistory = false, entry = lookup(expected.userId) }: AuditOptions,
): Promise<DirectoryAudit> {
  // Outside the lock: the key of a large group begins with hundreds of audits.
  const early = await entry;
  // One after the other, or each would miss what the others pin.
  return withCryptoLock(`kt:${ownUserId}`, async () => {
    const trustedHead = await loadTrustedHead(ownUserId);
    // An answer from before a growth that has been pinned since would look like a directory that shrinks.
    const isOutdated = trustedHead !== null && early.treeSize < trustedHead.treeSize;
    const answer = isOutdated ? await lookup(expected.userId) : early;
    // A tree that has not grown needs no proof, and one that has shrunk has none.
    const hasGrown = trustedHead !== null && answer.treeSize > trustedHead.treeSize;
    const { proof } = hasGrown
      ? await ask(
          () => getDirectoryConsistency(trustedHead.treeSize, answer.treeSize),
          'consistency proof unavailable',
        )
      : { proof: [] };
    const { leaf, head } = await verifyDirectoryAnswer({
      answer,
      expected,
      trustedHead,
      consistencyProof: proof,
    });
    const history = includeSigningHistory ? await collectHistory(leaf, answer.leafIndex) : {};
    if (head.treeSize !== trustedHead?.treeSize) await pinTrustedHead(ownUserId, head);
    return { status: 'confirmed', treeSize: head.treeSize, ...history };
  });
}

/**
 * Asks the key directory whether it names the expected keys for a user, in a log that extends the one
 * this account has seen. Fails with `DirectoryContradictionError` when the directory contradicts itself.
 */
export async function auditPeerDirectory(
  ownUserId: number,
  expected: ExpectedIdentity,
  options: AuditOptions = {},
): Promise<DirectoryAudit> {
  try {
    return await audit(ownUserId, expected, options);
  } catch (error) {
    if (error instanceof DirectoryUnavailable) {
      const { message: reason } = error;
      return reason === 'KT_NOT_PUBLISHED'
        ? { status: 'unpublished' }
        : { status: 'unavailable', reason };
    }
    if (error instanceof MerkleProofError || error instanceof DirectoryLeafError) {
      throw new DirectoryContradictionError(error.message, error.code, { cause: error });
    }
    throw error;
  }
}
