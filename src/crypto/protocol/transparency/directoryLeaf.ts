/*
 * Defines the binary form of a directory entry and converts between it, the object form and an
 * expected identity. Encoding is also the validator: normalizeDirectoryLeaf encodes each leaf just
 * to have its fields checked, and decoding leaves most checks to that step. The offsets used for
 * reading must therefore stay in line with the order in which encodeDirectoryLeaf joins the parts.
 */
import { ML_KEM_PUBLIC_KEY_BYTES } from '@/crypto/protocol/mlKem';
import { decodeP256Point } from '@/crypto/protocol/p256';
import {
  type Bytes,
  base64Decode,
  base64Encode,
  concatBytes,
  constantTimeEqual,
  utf8Encode,
} from '@/lib/bytes';
import { CodedError } from '@/lib/codedError';
import { isRecord } from '@/lib/isRecord';

/** One entry of the key directory: the keys of a user, linked to that user's entry before. */
export interface DirectoryLeaf {
  v: 1;
  userId: number;
  /** Number of the entry in the user's own chain, from 1. */
  seq: number;
  issuedAt: number;
  identityKey: string;
  signingKey: string;
  mlKemKey: string;
  capabilitySeq: number;
  previousLeafHash: string;
}

/** Keys that are not given are not compared. */
export interface ExpectedIdentity {
  userId: number;
  identityKey?: string | null;
  signingKey?: string | null;
  mlKemKey?: string | null;
}

/**
 * The code passed along tells the failures apart: a value out of bounds, a malformed structure, an
 * unsupported version and others.
 */
export class DirectoryLeafError extends CodedError {
  override readonly name = 'DirectoryLeafError';
}

const LABEL = utf8Encode('osmire/okt1/leaf/v1');
const SEPARATOR = Uint8Array.of(0);
/**
 * The label's 19 bytes and a separator put the fields at 20; their 24 bytes and another separator
 * put the keys at 45. From there 65 + 65 + 1184 + 32 bytes lead to 1391.
 */
const LEAF_BYTES = 1391;
const FIELDS_OFFSET = 20;
const KEYS_OFFSET = 45;

const badField = (message: string) => new DirectoryLeafError(message, 'OKT1_BAD_FIELD');
const malformed = (message: string) => new DirectoryLeafError(message, 'OKT1_MALFORMED');

/**
 * The limit matters because setUint32 keeps only the low 32 bits: 4294967296 would be written as 0
 * without an error. NaN and fractions fail the integer test.
 */
function requireWhole(value: number, name: string, max: number): number {
  if (!Number.isSafeInteger(value) || value < 0 || value > max) {
    throw badField(`${name} is out of range`);
  }
  return value;
}

function requirePoint(text: string, name: string): Bytes {
  const point = decodeP256Point(text);
  if (point === null) throw badField(`${name} is not a P-256 point`);
  return point;
}

function requireBytes(text: string, name: string, length: number): Bytes {
  let bytes: Bytes;
  try {
    bytes = base64Decode(text);
  } catch {
    throw badField(`${name} is not base64`);
  }
  if (bytes.length !== length) throw badField(`${name} has the wrong length`);
  return bytes;
}

export function encodeDirectoryLeaf(leaf: DirectoryLeaf): Bytes {
  if (leaf.v !== 1) throw new DirectoryLeafError('Unsupported leaf version', 'OKT1_BAD_VERSION');
  const fields = new DataView(new ArrayBuffer(24));
  const words = [
    ['version', leaf.v],
    ['userId', leaf.userId],
    ['seq', leaf.seq],
    ['capabilitySeq', leaf.capabilitySeq],
  ] as const;
  // The position in `words` decides the offset: version at 0, userId at 4, seq at 8, capabilitySeq
  // at 12. Reordering the list changes the encoding and its hash.
  for (const [i, [name, value]] of words.entries()) {
    fields.setUint32(i * 4, requireWhole(value, name, 0xffffffff));
  }
  const issuedAt = requireWhole(leaf.issuedAt, 'issuedAt', Number.MAX_SAFE_INTEGER);
  fields.setBigUint64(16, BigInt(issuedAt));
  return concatBytes(
    LABEL,
    SEPARATOR,
    new Uint8Array(fields.buffer),
    SEPARATOR,
    requirePoint(leaf.identityKey, 'Identity key'),
    requirePoint(leaf.signingKey, 'Signing key'),
    requireBytes(leaf.mlKemKey, 'ML-KEM key', ML_KEM_PUBLIC_KEY_BYTES),
    requireBytes(leaf.previousLeafHash, 'Previous leaf hash', 32),
  );
}

/** Reads the fields alone. What else the bytes must be shows when the leaf is encoded again. */
export function decodeDirectoryLeaf(bytes: Uint8Array): DirectoryLeaf {
  if (bytes.length !== LEAF_BYTES) throw malformed('Directory entry has the wrong size');
  // Adds byteOffset because `bytes` may be a view into a larger buffer, where offset 0 would
  // belong to something else.
  const fields = new DataView(bytes.buffer, bytes.byteOffset + FIELDS_OFFSET);
  let offset = KEYS_OFFSET;
  // Each call moves `offset` on, so the calls below must stand in the order of the encoded keys;
  // properties of an object literal are evaluated from top to bottom.
  const take = (length: number) => {
    offset += length;
    return base64Encode(bytes.subarray(offset - length, offset));
  };
  return {
    v: fields.getUint32(0) as 1,
    userId: fields.getUint32(4),
    seq: fields.getUint32(8),
    capabilitySeq: fields.getUint32(12),
    issuedAt: Number(fields.getBigUint64(16)),
    identityKey: take(65),
    signingKey: take(65),
    mlKemKey: take(ML_KEM_PUBLIC_KEY_BYTES),
    previousLeafHash: take(32),
  };
}

const textFields = ['identityKey', 'signingKey', 'mlKemKey', 'previousLeafHash'] as const;
const knownFields = new Set(['v', 'userId', 'seq', 'issuedAt', 'capabilitySeq', ...textFields]);

export function normalizeDirectoryLeaf(value: unknown): DirectoryLeaf {
  if (!isRecord(value)) throw malformed('Directory leaf is malformed');
  if (!Object.keys(value).every((key) => knownFields.has(key))) {
    throw malformed('Directory leaf has unknown fields');
  }
  const [identityKey, signingKey, mlKemKey, previousLeafHash] = textFields.map((name) => {
    const field = value[name];
    if (typeof field !== 'string') throw malformed(`${name} is missing`);
    return field;
  }) as [string, string, string, string];
  // A missing number becomes NaN, which the encoding below rejects, while a numeric string such as
  // "7" is accepted as 7. The key texts are kept as they came.
  const leaf: DirectoryLeaf = {
    v: Number(value.v) as 1,
    userId: Number(value.userId),
    seq: Number(value.seq),
    issuedAt: Number(value.issuedAt),
    identityKey,
    signingKey,
    mlKemKey,
    capabilitySeq: Number(value.capabilitySeq),
    previousLeafHash,
  };
  // Called for its checks alone; the bytes are dropped.
  encodeDirectoryLeaf(leaf);
  return leaf;
}

export function leafMatchesIdentity(leaf: DirectoryLeaf, expected: ExpectedIdentity): boolean {
  if (leaf.userId !== expected.userId) return false;
  // Keys are compared as decoded bytes, so two Base64 spellings of one key still match. Each pair
  // carries the decoder for its kind of key.
  const pairs = [
    [leaf.identityKey, expected.identityKey, decodeP256Point],
    [leaf.signingKey, expected.signingKey, decodeP256Point],
    [leaf.mlKemKey, expected.mlKemKey, base64Decode],
  ] as const;
  try {
    return pairs.every(([own, other, decode]) => {
      // An empty string counts as not given, too. If no key is expected at all, the user id alone
      // decides.
      if (!other) return true;
      const a = decode(own);
      const b = decode(other);
      return a !== null && b !== null && constantTimeEqual(a, b);
    });
  } catch {
    // base64Decode can throw on malformed text; that counts as a mismatch, just like a point that
    // decodes to null.
    return false;
  }
}
