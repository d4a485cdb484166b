import { xchacha20poly1305 } from '@noble/ciphers/chacha.js';
import { managedNonce } from '@noble/ciphers/utils.js';
import {
  base64Decode,
  base64DecodeExactly,
  base64Encode,
  randomBytes,
  utf8Decode,
  utf8Encode,
} from '@/lib/bytes';
import { findAppSecret, setAppSecret } from './appSecrets';

const KEY_NAME = 'closing-drafts';
const KEY_BYTES = 32;

async function readKey(userId: number) {
  return base64DecodeExactly((await findAppSecret(userId, KEY_NAME)) ?? '', KEY_BYTES);
}

/** Of two that make one at once, the second would close what the first has sealed. */
const makeKey = (userId: number) =>
  navigator.locks.request(`${KEY_NAME}:${userId}`, async () => {
    const known = await readKey(userId);
    if (known !== null) return known;
    const key = randomBytes(KEY_BYTES);
    await setAppSecret(userId, KEY_NAME, base64Encode(key));
    return key;
  });

/**
 * The vault encrypts in the background, for which a page that closes has no time left. This seals at once what is not
 * written by then, under a key that the vault keeps.
 */
export async function closingCipher(userId: number) {
  const key = (await readKey(userId)) ?? (await makeKey(userId));
  const cipher = managedNonce(xchacha20poly1305)(key);
  return {
    seal: (value: unknown) => base64Encode(cipher.encrypt(utf8Encode(JSON.stringify(value)))),
    /** Throws for a line that is damaged, or of a key that is gone. */
    open: (line: string): unknown => JSON.parse(utf8Decode(cipher.decrypt(base64Decode(line)))),
  };
}

const MOST_TAKEN = 50;
/** A line begins with its nonce, which is of no other one. */
const nameOf = (line: string) => line.slice(0, 32);

/**
 * Brings each line to its place by `take`, which answers whether there was room; gives back those that are to be kept.
 * Browsers remove an entry of localStorage from the disk some time later: after a crash the lines are there again, though
 * their words may have been sent. So the vault knows by `name` which it has taken.
 */
export async function takeClosingLines(
  userId: number,
  name: string,
  lines: readonly string[],
  take: (line: string) => Promise<boolean>,
): Promise<string[]> {
  const takenName = `closing-${name}-taken`;
  const known = ((await findAppSecret(userId, takenName)) ?? '').split(' ');
  const fresh = lines.filter((line) => !known.includes(nameOf(line)));
  const kept: string[] = [];
  for (const line of fresh) {
    // One that cannot be opened will not get better.
    const isStored = await take(line).catch(() => true);
    if (!isStored) kept.push(line);
  }
  const taken = fresh.filter((line) => !kept.includes(line)).map(nameOf);
  if (taken.length > 0) {
    const names = [...known, ...taken].slice(-MOST_TAKEN).join(' ');
    await setAppSecret(userId, takenName, names).catch(() => undefined);
  }
  return kept;
}
