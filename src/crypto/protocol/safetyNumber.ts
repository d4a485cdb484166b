/*
 * Computes the digits that two people compare to confirm each other's keys. Each party's user id
 * and three public keys are hashed together, stretched over many rounds and cut down to 30 digits;
 * the two halves are then sorted and joined, so both devices reach the same 60. A malformed id or
 * key rejects the whole computation.
 */
import { type Bytes, concatBytes, utf8Encode } from '@/lib/bytes';
import { isPositiveId } from '@/lib/ids';
import { decodeMlKemPublicKey } from './mlKem';
import { decodeP256Point } from './p256';
import { uint64Bytes } from './signatures';

// Every client has to compute the same digits: changing any of these makes all comparisons fail.
const LABEL = utf8Encode('osmire/safety-number/v3');
const VERSION = Uint8Array.of(0, 3);
const ROUNDS = 5200;

export interface SafetyNumberParty {
  userId: number;
  p256PublicKeyB64: string;
  signingPublicKeyB64: string;
  mlKem768PublicKeyB64: string;
}

export interface SafetyNumber {
  /** 60 digits, the same on both people's devices. */
  raw: string;
  /** Twelve groups of five. */
  display: string;
  qrPayload: string;
}

async function sha512(bytes: Bytes): Promise<Bytes> {
  return new Uint8Array(await crypto.subtle.digest('SHA-512', bytes));
}

function userIdBytes(userId: number): Bytes {
  if (!isPositiveId(userId)) throw new Error('Invalid encryption identity owner');
  return uint64Bytes(userId);
}

function p256Bytes(publicKeyB64: string): Bytes {
  const point = decodeP256Point(publicKeyB64);
  if (point === null) throw new Error('Invalid P-256 public key');
  return point;
}

function mlKemBytes(publicKeyB64: string): Bytes {
  const key = decodeMlKemPublicKey(publicKeyB64);
  if (key === null) throw new Error('Invalid ML-KEM-768 public key');
  return key;
}

/**
 * The order of the concatenated parts belongs to the result: swapping the two P-256 keys would
 * change every digit.
 */
async function partyDigits(party: SafetyNumberParty): Promise<string> {
  const identity = await sha512(
    concatBytes(
      LABEL,
      userIdBytes(party.userId),
      p256Bytes(party.p256PublicKeyB64),
      p256Bytes(party.signingPublicKeyB64),
      mlKemBytes(party.mlKem768PublicKeyB64),
    ),
  );
  let digest = await sha512(concatBytes(VERSION, identity, identity));
  // The rounds make it expensive to search for keys whose digits look alike.
  for (let round = 0; round < ROUNDS; round += 1) {
    digest = await sha512(concatBytes(digest, identity));
  }
  const view = new DataView(digest.buffer);
  return Array.from({ length: 6 }, (_, i) => {
    // Five bytes make a number below 2 ** 40, which a double holds exactly; a 32-bit shift would
    // lose the top byte. Six chunks use the first 30 bytes of the digest. A remainder of 42 is
    // padded to "00042".
    const chunk = view.getUint8(i * 5) * 2 ** 32 + view.getUint32(i * 5 + 1);
    return String(chunk % 100_000).padStart(5, '0');
  }).join('');
}

export async function computeSafetyNumber(
  mine: SafetyNumberParty,
  peer: SafetyNumberParty,
): Promise<SafetyNumber> {
  // Both halves have 30 digits, so sorting them as strings gives one order whoever is `mine`.
  const raw = (await Promise.all([partyDigits(mine), partyDigits(peer)])).sort().join('');
  return {
    raw,
    display: raw.replace(/.{5}(?=.)/g, '$& '),
    qrPayload: `osmire-safety-v3:${raw}`,
  };
}
