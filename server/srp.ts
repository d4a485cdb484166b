import { sha256 } from '@noble/hashes/sha2.js';
import {
  type Bytes,
  concatBytes,
  constantTimeEqual,
  hexDecode,
  hexEncode,
  randomBytes,
  utf8Encode,
  xorBytes,
} from '../src/lib/bytes.ts';

// The client's half is src/account/password/srp.ts. Nothing is shared between the two, so that a mistake in one shows
// against the other.

/** The 2048-bit group of RFC 5054. */
export const groupPrimeHex =
  'AC6BDB41324A9A9BF166DE5E1389582FAF72B6651987EE07FC3192943DB56050A37329CBB4A099ED8193E0757767A13D' +
  'D52312AB4B03310DCD7F48A9DA04FD50E8083969EDB767B0CF6095179A163AB3661A05FBD5FAAAE82918A9962F0B93B8' +
  '55F97993EC975EEAA80D740ADBF4FF747359D041D5C33EA71D281E446B14773BCA97B43A23FB801676BD207A436C6481' +
  'F1D2B9078717461A5B9D32E688F87748544523B524B0D57D5EA77A2775D2ECFA032CFBDBF52FB3786160279004E57AE6' +
  'AF874E7303CE53299CCC041C7BC308D82A5698F3A8D0C38271AE35F8E9DBFBB694B5C803D89F7AE435DE236D525F5475' +
  '9B65E372FCD68EF20FA7111F9E4AFF73';
export const groupGenerator = 2;

const N = BigInt(`0x${groupPrimeHex}`);
const g = BigInt(groupGenerator);
const WIDTH = 256;

function hash(...parts: readonly Uint8Array[]): Bytes {
  return Uint8Array.from(sha256(concatBytes(...parts)));
}

function toNumber(bytes: Uint8Array): bigint {
  return BigInt(`0x0${hexEncode(bytes)}`);
}

function pad(value: bigint): Bytes {
  return hexDecode(value.toString(16).padStart(WIDTH * 2, '0'));
}

function power(base: bigint, exponent: bigint): bigint {
  let result = 1n;
  let square = base % N;
  for (let rest = exponent; rest > 0n; rest >>= 1n) {
    if (rest & 1n) result = (result * square) % N;
    square = (square * square) % N;
  }
  return result;
}

const k = toNumber(hash(pad(N), pad(g)));

/** The generator raised to a secret, as 512 hexadecimal digits. */
export function publicValue(secret: Uint8Array): string {
  return hexEncode(pad(power(g, toNumber(secret))));
}

/** What a client registers for its password. */
export function makeVerifier(identity: string, password: string, saltHex: string): string {
  const inner = hash(utf8Encode(`${identity.toLowerCase()}:${password}`));
  return publicValue(hash(hexDecode(saltHex), inner));
}

interface ServerEphemeral {
  /** The secret exponent, hexadecimal. */
  secret: string;
  B: string;
}

export function makeServerEphemeral(
  verifierHex: string,
  secret: Uint8Array = randomBytes(32),
): ServerEphemeral {
  const verifier = toNumber(hexDecode(verifierHex));
  return {
    secret: hexEncode(secret),
    B: hexEncode(pad((k * verifier + power(g, toNumber(secret))) % N)),
  };
}

/** A value that is 0 modulo the prime would let anybody in without the password. */
export function isUsablePublicValue(hex: string): boolean {
  return /^[0-9a-f]{1,512}$/i.test(hex) && BigInt(`0x${hex}`) % N !== 0n;
}

export interface ServerSide {
  identity: string;
  salt: string;
  verifier: string;
  ephemeral: ServerEphemeral;
  /** The client's public value, as it sent it. */
  A: string;
}

export function expectedProofs(side: ServerSide): { K: Bytes; M1: Bytes; M2: Bytes } {
  const A = hexDecode(side.A);
  const B = hexDecode(side.ephemeral.B);
  const u = toNumber(hash(pad(toNumber(A)), pad(toNumber(B))));
  const verifier = toNumber(hexDecode(side.verifier));
  const base = (toNumber(A) * power(verifier, u)) % N;
  const K = hash(pad(power(base, toNumber(hexDecode(side.ephemeral.secret)))));
  const group = xorBytes(hash(pad(N)), hash(pad(g)));
  const identity = hash(utf8Encode(side.identity.toLowerCase()));
  // A and B enter as their texts decode, without padding.
  const M1 = hash(group, identity, hexDecode(side.salt), A, B, K);
  return { K, M1, M2: hash(A, M1, K) };
}

/** The server's own proof, or null when the client did not know the password. */
export function answerProof(side: ServerSide, clientProof: string): string | null {
  if (!/^[0-9a-f]{64}$/i.test(clientProof)) return null;
  const { M1, M2 } = expectedProofs(side);
  return constantTimeEqual(hexDecode(clientProof), M1) ? hexEncode(M2) : null;
}
