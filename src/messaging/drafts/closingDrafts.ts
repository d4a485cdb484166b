import { xchacha20poly1305 } from '@noble/ciphers/chacha.js';
import { managedNonce } from '@noble/ciphers/utils.js';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import {
  base64Decode,
  base64DecodeExactly,
  base64Encode,
  randomBytes,
  utf8Decode,
  utf8Encode,
} from '@/lib/bytes';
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
  const known = base64DecodeExactly((await getAppSecret(userId, KEY_NAME)) ?? '', KEY_BYTES);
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

/** Brings what a closed page has left to its place in the vault. */
export async function openClosingDrafts(userId: number, sealed: string): Promise<void> {
  const cipher = await cipherOf(userId);
  const opened = utf8Decode(cipher.decrypt(base64Decode(sealed)));
  const { at, texts, leaving = [] }: ClosingDrafts = JSON.parse(opened);
  const changed = new Map<number, string | null>(texts);
  for (const { dialogId } of leaving) if (!changed.has(dialogId)) changed.set(dialogId, null);
  for (const [dialogId, text] of changed) {
    const left = leaving.filter((each) => each.dialogId === dialogId);
    await updateComposerDraft(userId, dialogId, text, at, left);
  }
}
