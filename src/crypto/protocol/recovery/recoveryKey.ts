import { DecryptError } from '@/crypto/protocol/envelopes/staticEnvelope';
import { withAsciiDigits } from '@/lib/asciiDigits';
import { type Bytes, randomBytes } from '@/lib/bytes';

/** Without I, L, O and U, which people mistake for digits or for each other. */
const ALPHABET = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';
const KEY_BYTES = 32;

export interface RecoveryKey {
  bytes: Bytes;
  /** 13 groups of four characters, as people write it down. */
  display: string;
}

export function recoveryKeyFromBytes(bytes: Bytes): RecoveryKey {
  if (bytes.length !== KEY_BYTES) {
    throw new DecryptError('That recovery key is incomplete or invalid.');
  }
  const bits = Array.from(bytes, (byte) => byte.toString(2).padStart(8, '0')).join('');
  const characters = (bits.match(/.{1,5}/g) ?? []).map(
    (group) => ALPHABET[Number.parseInt(group.padEnd(5, '0'), 2)],
  );
  return { bytes, display: characters.join('').replace(/.{4}(?=.)/g, '$&-') };
}

export function newRecoveryKey(): RecoveryKey {
  return recoveryKeyFromBytes(randomBytes(KEY_BYTES));
}

/** As `display` writes it, with other words around it: people paste the whole file that they have kept. */
const WRITTEN_KEY = /(?<![\w-])(?:\w{4}-){12}\w{4}(?![\w-])/;

/** Takes the key as people type it: any case, any separators, digits of any keyboard, O for 0, I and L for 1. */
export function parseRecoveryKey(text: string): Bytes {
  const typed = withAsciiDigits(text);
  const [key] = WRITTEN_KEY.exec(typed) ?? [typed];
  const characters = key.toUpperCase().replaceAll('O', '0').replace(/[IL]/g, '1');
  let bits = '';
  for (const character of characters) {
    const value = ALPHABET.indexOf(character);
    if (value >= 0) bits += value.toString(2).padStart(5, '0');
  }
  if (bits.length < KEY_BYTES * 8) {
    throw new DecryptError('That recovery key is incomplete or invalid.');
  }
  return Uint8Array.from({ length: KEY_BYTES }, (_, i) =>
    Number.parseInt(bits.slice(i * 8, i * 8 + 8), 2),
  );
}
