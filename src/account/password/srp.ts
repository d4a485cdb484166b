import { text } from '@/i18n/text';
import {
  type Bytes,
  concatBytes,
  constantTimeEqual,
  hexDecode,
  hexEncode,
  randomBytes,
  sha256,
  utf8Encode,
  wipe,
  xorBytes,
} from '@/lib/bytes';
import { CodedError } from '@/lib/codedError';

/*
 * The password exchange of RFC 5054 with SHA-256. Its section 2.6 has the numbers k, u, x and the shared secret;
 * the two proofs are those of RFC 2945, section 3.
 */

/** Every number enters a hash at the width of the group, left-filled with zeros. */
const WIDTH = 256;

/** The group of 2048 bits in RFC 5054, appendix A; its generator is 2. */
const PRIME_HEX =
  'ac6bdb41324a9a9bf166de5e1389582faf72b6651987ee07fc3192943db56050a37329cbb4a099ed8193e0757767a13d' +
  'd52312ab4b03310dcd7f48a9da04fd50e8083969edb767b0cf6095179a163ab3661a05fbd5faaae82918a9962f0b93b8' +
  '55f97993ec975eeaa80d740adbf4ff747359d041d5c33ea71d281e446b14773bca97b43a23fb801676bd207a436c6481' +
  'f1d2b9078717461a5b9d32e688f87748544523b524b0d57d5ea77a2775d2ecfa032cfbdbf52fb3786160279004e57ae6' +
  'af874e7303ce53299ccc041c7bc308d82a5698f3a8d0c38271ae35f8e9dbfbb694b5c803d89f7ae435de236d525f5475' +
  '9b65e372fcd68ef20fa7111f9e4aff73';
const PRIME = BigInt(`0x${PRIME_HEX}`);
const GENERATOR = 2n;

export interface SrpGroup {
  N: bigint;
  g: bigint;
  k: bigint;
}

interface SrpEphemeral {
  /** The secret exponent; it never leaves this device. */
  a: bigint;
  Ahex: string;
}

interface SrpProof {
  M1hex: string;
  Khex: string;
}

interface SrpProofInput {
  identity: string;
  password: string;
  saltHex: string;
  ephemeral: SrpEphemeral;
  Bhex: string;
  group: SrpGroup;
}

export class SrpError extends CodedError<
  'SRP_UNKNOWN_GROUP' | 'SRP_INVALID_B' | 'SRP_ZERO_U' | 'SRP_SERVER_PROOF'
> {
  override readonly name = 'SrpError';
}

function toNumber(bytes: Uint8Array): bigint {
  return BigInt(`0x0${hexEncode(bytes)}`);
}

/** Null for a text that is not hexadecimal. */
function parseHex(hex: string): bigint | null {
  return /^[0-9a-f]+$/i.test(hex) ? BigInt(`0x${hex}`) : null;
}

function pad(value: bigint | Uint8Array): Bytes {
  const bytes = typeof value === 'bigint' ? hexDecode(value.toString(16)) : value;
  const padded = new Uint8Array(WIDTH);
  const kept = bytes.subarray(Math.max(0, bytes.length - WIDTH));
  padded.set(kept, WIDTH - kept.length);
  return padded;
}

function power(base: bigint, exponent: bigint, modulus: bigint): bigint {
  let result = 1n;
  let factor = base % modulus;
  for (let rest = exponent; rest > 0n; rest >>= 1n) {
    if (rest & 1n) result = (result * factor) % modulus;
    factor = (factor * factor) % modulus;
  }
  return result;
}

/**
 * A server that names another group could choose one in which the proof gives the password away. Only
 * the well-known group is accepted, before anything is computed with it.
 */
export async function getSrpGroup(
  N: string = PRIME_HEX,
  g: number | string = 2,
): Promise<SrpGroup> {
  if (parseHex(N.replace(/^0x/i, '')) !== PRIME || Number(g) !== Number(GENERATOR)) {
    throw new SrpError(
      text('Server identity could not be verified. Aborting login for your safety.'),
      'SRP_UNKNOWN_GROUP',
    );
  }
  return { N: PRIME, g: GENERATOR, k: toNumber(await sha256(pad(PRIME), pad(GENERATOR))) };
}

export function generateSalt(): string {
  return hexEncode(randomBytes(32));
}

async function privateKey(identity: string, password: string, saltHex: string): Promise<bigint> {
  const inner = await sha256(utf8Encode(`${identity.toLowerCase()}:${password}`));
  const outer = await sha256(hexDecode(saltHex), inner);
  const x = toNumber(outer);
  wipe(inner, outer);
  return x;
}

export async function computeVerifier(
  identity: string,
  password: string,
  saltHex: string,
  group: SrpGroup,
): Promise<string> {
  const x = await privateKey(identity, password, saltHex);
  return hexEncode(pad(power(group.g, x, group.N)));
}

export function generateClientEphemeral(group: SrpGroup): SrpEphemeral {
  for (;;) {
    const a = toNumber(randomBytes(32));
    const A = power(group.g, a, group.N);
    if (a !== 0n && A !== 0n) return { a, Ahex: hexEncode(pad(A)) };
  }
}

export async function computeClientProof({
  identity,
  password,
  saltHex,
  ephemeral,
  Bhex,
  group,
}: SrpProofInput): Promise<SrpProof> {
  const { N, g, k } = group;
  const B = parseHex(Bhex);
  if (B === null || B % N === 0n) {
    throw new SrpError(text('SRP: server sent invalid B (≡ 0 mod N)'), 'SRP_INVALID_B');
  }
  const A = hexDecode(ephemeral.Ahex);
  const sentB = hexDecode(Bhex);
  const u = toNumber(await sha256(pad(A), pad(sentB)));
  if (u === 0n) throw new SrpError(text('SRP: u is zero'), 'SRP_ZERO_U');

  const x = await privateKey(identity, password, saltHex);
  const base = (((B - k * power(g, x, N)) % N) + N) % N;
  const K = await sha256(pad(power(base, ephemeral.a + u * x, N)));
  // A and B enter the proof as they were sent; only the hash for `u` pads them.
  const M1 = await sha256(
    xorBytes(await sha256(pad(N)), await sha256(pad(g))),
    await sha256(utf8Encode(identity.toLowerCase())),
    hexDecode(saltHex),
    A,
    sentB,
    K,
  );
  return { M1hex: hexEncode(M1), Khex: hexEncode(K) };
}

export async function verifyServerProof(
  Ahex: string,
  M1hex: string,
  Khex: string,
  M2hex: string,
): Promise<boolean> {
  if (parseHex(String(M2hex)) === null) return false;
  const expected = await sha256(concatBytes(hexDecode(Ahex), hexDecode(M1hex), hexDecode(Khex)));
  return constantTimeEqual(expected, hexDecode(M2hex));
}
