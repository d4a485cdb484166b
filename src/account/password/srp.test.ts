/*
 * Tests the SRP client against fixed results and against bad values from a server.
 * `workedExchange` plays the server's side with fixed exponents, so that the key and proofs come
 * out the same on each run. Its modular power is written separately from the module's, so a
 * mistake there would not cancel itself out.
 */
import { describe, expect, test } from 'vitest';
import { hexDecode } from '@/lib/bytes';
import {
  computeClientProof,
  computeVerifier,
  generateClientEphemeral,
  getSrpGroup,
  verifyServerProof,
} from './srp';

const identity = 'ali';
const password = 'open sesame 12';
const saltHex = 'ff'.repeat(32);

/**
 * Squares the base and halves the exponent. For 3^5 mod 7 the inner call gives 2^2 = 4, and the
 * odd exponent adds a factor: 4 * 3 mod 7 = 5.
 */
function power(base: bigint, exponent: bigint, modulus: bigint): bigint {
  if (exponent === 0n) return 1n;
  const half = power((base * base) % modulus, exponent / 2n, modulus);
  return exponent % 2n === 1n ? (half * base) % modulus : half;
}

/** The exchange of a and b that the server's contract works out digit by digit. */
async function workedExchange() {
  const group = await getSrpGroup();
  const { N, g, k } = group;
  // 512 hex digits are the 256 bytes of the group's width.
  const hex = (value: bigint) => value.toString(16).padStart(512, '0');
  const a = 2n ** 200n + 12345n;
  const b = 2n ** 201n + 54321n;
  const verifier = BigInt(`0x${await computeVerifier(identity, password, saltHex, group)}`);
  // B as a server makes it from the stored verifier: k * v + g^b mod N.
  const Bhex = hex((k * verifier + power(g, b, N)) % N);
  return { group, ephemeral: { a, Ahex: hex(power(g, a, N)) }, Bhex };
}

test('the worked exchange gives the agreed key and proofs', async () => {
  const { group, ephemeral, Bhex } = await workedExchange();
  // This k starts with a zero digit, which `toString(16)` drops, hence the padding.
  expect(group.k.toString(16).padStart(64, '0')).toBe(
    '05b9e8ef059c6b32ea59fc1d322d37f04aa30bae5aa9003b8321e21ddb04e300',
  );
  const M1hex = '51e35172b3fb77054bc3d7dfb115cc784e600b2ebc6147ae678692e8618ec774';
  const Khex = '1cfe7c8c8ad880e685bd080ee685e3e8837a32886abd2b2efca438b04b6d1617';
  const M2 = '482fbb1440249a952a4a8e000d13a43fa8f6d93d3a62ee7dd591abf32886d634';
  // Neither the case of the name nor that of the hex digits may change the result.
  for (const name of ['ali', 'ALI']) {
    for (const B of [Bhex, Bhex.toUpperCase()]) {
      expect(
        await computeClientProof({
          identity: name,
          password,
          saltHex,
          ephemeral,
          Bhex: B,
          group,
        }),
      ).toEqual({ M1hex, Khex });
    }
  }
  expect(await verifyServerProof(ephemeral.Ahex, M1hex, Khex, M2.toUpperCase())).toBe(true);
  // One changed digit, a missing byte, an empty text and no hex at all: each must give false and
  // not throw.
  for (const wrong of [M2.replace(/^4/, '5'), M2.slice(2), '', 'no proof']) {
    expect(await verifyServerProof(ephemeral.Ahex, M1hex, Khex, wrong)).toBe(false);
  }
});

test('a B without its leading zero byte is padded for u but enters the proof as sent', async () => {
  const { group, ephemeral } = await workedExchange();
  const proof = (Bhex: string) =>
    computeClientProof({ identity, password, saltHex, ephemeral, Bhex, group });
  // 255 bytes against the same with a zero in front. Padding makes u equal and so the key too, but
  // M1 hashes the bytes as sent and differs.
  const short = await proof('7f'.repeat(255));
  const long = await proof(`00${'7f'.repeat(255)}`);
  expect(short.Khex).toBe(long.Khex);
  expect(short.M1hex).not.toBe(long.M1hex);
});

test('lower-casing an identity is not case folding', async () => {
  const group = await getSrpGroup();
  const verifier = (name: string) => computeVerifier(name, password, saltHex, group);
  // Lower-casing leaves `ß` alone, while case folding would make `ss` of it and merge the two
  // names.
  expect(await verifier('STRASSE')).not.toBe(await verifier('straße'));
});

describe('a hostile server', () => {
  test('cannot choose the group', async () => {
    const { N } = await getSrpGroup();
    const prime = N.toString(16);
    await expect(getSrpGroup(`0x${prime.toUpperCase()}`, '2')).resolves.toMatchObject({ N, g: 2n });
    // Each pair has one wrong half: the right prime with another generator, or another prime with
    // the right generator.
    const refused: [string, number | string][] = [
      [prime, 1],
      [prime, '5'],
      [(N - 2n).toString(16), 2],
      ['17', 2],
      ['', 2],
      ['nonsense', 2],
    ];
    for (const [otherN, g] of refused) {
      await expect(getSrpGroup(otherN, g)).rejects.toMatchObject({ code: 'SRP_UNKNOWN_GROUP' });
    }
  });

  test('cannot send a B that fixes the shared secret', async () => {
    const group = await getSrpGroup();
    const ephemeral = generateClientEphemeral(group);
    expect(hexDecode(ephemeral.Ahex)).toHaveLength(256);
    // The first three are 0 mod N; the last two are not hexadecimal.
    for (const Bhex of ['00', group.N.toString(16), (group.N * 2n).toString(16), '', 'xyz']) {
      await expect(
        computeClientProof({ identity, password, saltHex, ephemeral, Bhex, group }),
      ).rejects.toMatchObject({ code: 'SRP_INVALID_B' });
    }
  });
});
