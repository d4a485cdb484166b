import { xchacha20poly1305 } from '@noble/ciphers/chacha.js';
import { managedNonce } from '@noble/ciphers/utils.js';
import { findAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import {
  base64Decode,
  base64DecodeExactly,
  base64Encode,
  randomBytes,
  utf8Decode,
  utf8Encode,
} from '@/lib/bytes';
import { isStorageFull } from '@/storage/storageFailure';
import { type LeavingText, updateComposerDraft } from './draftRecords';

/**
 * The vault encrypts in the background, for which a page that closes has no time left. This seals at once what is not
 * written by then, under a key that the vault keeps.
 */
const KEY_NAME = 'closing-drafts';
const KEY_BYTES = 32;

interface ClosingDrafts {
  at: number;
  /** By conversation; an empty text stands for a draft that is gone. */
  texts: readonly (readonly [number, string])[];
  /** Earlier versions knew none. */
  leaving?: readonly LeavingText[];
}

async function cipherOf(userId: number) {
  const known = base64DecodeExactly((await findAppSecret(userId, KEY_NAME)) ?? '', KEY_BYTES);
  const key = known ?? randomBytes(KEY_BYTES);
  if (known === null) await setAppSecret(userId, KEY_NAME, base64Encode(key));
  return managedNonce(xchacha20poly1305)(key);
}

export type SealClosingDrafts = (
  texts: ClosingDrafts['texts'],
  leaving?: ClosingDrafts['leaving'],
) => string;

export async function prepareClosingDrafts(userId: number): Promise<SealClosingDrafts> {
  const cipher = await cipherOf(userId);
  return (texts, leaving) => {
    const drafts: ClosingDrafts = { at: Date.now(), texts, leaving };
    return base64Encode(cipher.encrypt(utf8Encode(JSON.stringify(drafts))));
  };
}

const TAKEN_NAME = 'closing-drafts-taken';
const MOST_TAKEN = 50;
/** A line begins with its nonce, which is of no other one. */
const nameOf = (line: string) => line.slice(0, 32);

/** What the device has no room for, by conversation, as it stood last; null where only texts had left the field. */
type Unstored = Map<number, string | null>;

/**
 * Brings what closed pages have left to its place in the vault. Browsers remove an entry of localStorage from the disk
 * some time later: after a crash the lines are there again, though their words may have been sent. So the vault knows
 * which it has taken. Lines that find no room there are to be kept.
 */
export async function takeClosingDrafts(
  userId: number,
  lines: readonly string[],
  ended: ReadonlySet<string>,
): Promise<{ kept: readonly string[]; unstored: Unstored }> {
  const known = ((await findAppSecret(userId, TAKEN_NAME)) ?? '').split(' ');
  const fresh = lines.filter((line) => !known.includes(nameOf(line)));
  const kept: string[] = [];
  const unstored: Unstored = new Map();
  for (const line of fresh) {
    // Damaged, or of a key that is gone: it will not get better.
    const isStored = await openClosingDrafts(userId, line, ended, unstored).catch(() => true);
    if (!isStored) kept.push(line);
  }
  const taken = fresh.filter((line) => !kept.includes(line)).map(nameOf);
  if (taken.length > 0) {
    const names = [...known, ...taken].slice(-MOST_TAKEN).join(' ');
    await setAppSecret(userId, TAKEN_NAME, names).catch(() => undefined);
  }
  return { kept, unstored };
}

/** Leaves out the texts of operations that have `ended`. False when something is `unstored`. */
export async function openClosingDrafts(
  userId: number,
  sealed: string,
  ended: ReadonlySet<string> = new Set(),
  unstored: Unstored = new Map(),
): Promise<boolean> {
  const cipher = await cipherOf(userId);
  const opened = utf8Decode(cipher.decrypt(base64Decode(sealed)));
  const { at, texts, ...left }: ClosingDrafts = JSON.parse(opened);
  const leaving = (left.leaving ?? []).filter(({ operationId }) => !ended.has(operationId));
  const changed = new Map<number, string | null>(texts);
  for (const { dialogId } of leaving) if (!changed.has(dialogId)) changed.set(dialogId, null);
  let isStored = true;
  for (const [dialogId, text] of changed) {
    const own = leaving.filter((each) => each.dialogId === dialogId);
    try {
      // An earlier line that is kept would later bring back what this one has changed.
      if (!unstored.has(dialogId)) {
        await updateComposerDraft(userId, dialogId, text, at, own);
        continue;
      }
    } catch (error) {
      if (!isStorageFull(error)) throw error;
    }
    isStored = false;
    unstored.set(dialogId, text ?? unstored.get(dialogId) ?? null);
  }
  return isStored;
}
