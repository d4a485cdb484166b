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
import { safeStorage } from '@/lib/storage';
import { updateComposerDraft } from './draftRecords';

/**
 * The vault encrypts and writes in the background, for which a page that closes has no time left. What is not
 * written by then is sealed here and now into localStorage, under a key from the vault, and goes to its place when
 * the app starts again.
 */
const KEY_NAME = 'closing-drafts';
const KEY_BYTES = 32;

const prefixOf = (userId: number) => `osmire.closing-drafts.${userId}.`;
const pageId = crypto.randomUUID();

const cipherFor = managedNonce(xchacha20poly1305);
let cipher: { userId: number; seal: ReturnType<typeof cipherFor> } | null = null;

interface ClosingDrafts {
  at: number;
  /** By conversation; an empty text stands for a draft that is gone. */
  texts: [number, string][];
}

const entriesOf = (userId: number) =>
  Object.keys(localStorage).filter((name) => name.startsWith(prefixOf(userId)));

/** Writes what closed pages have left into the vault, and gets ready for the end of this one. */
export async function takeClosingDrafts(userId: number): Promise<void> {
  const known = base64DecodeExactly((await getAppSecret(userId, KEY_NAME)) ?? '', KEY_BYTES);
  const key = known ?? randomBytes(KEY_BYTES);
  if (known === null) await setAppSecret(userId, KEY_NAME, base64Encode(key));
  const seal = cipherFor(key);
  for (const name of entriesOf(userId)) {
    try {
      const sealed = base64Decode(safeStorage.get(name) ?? '');
      const { at, texts }: ClosingDrafts = JSON.parse(utf8Decode(seal.decrypt(sealed)));
      for (const [dialogId, text] of texts) await updateComposerDraft(userId, dialogId, text, at);
    } catch {
      // Damaged, or of a key that is gone.
    }
    safeStorage.remove(name);
  }
  cipher = { userId, seal };
}

export function keepClosingDrafts(userId: number, texts: [number, string][]): void {
  if (cipher?.userId !== userId || texts.length === 0) return;
  const drafts: ClosingDrafts = { at: Date.now(), texts };
  const sealed = cipher.seal.encrypt(utf8Encode(JSON.stringify(drafts)));
  safeStorage.set(prefixOf(userId) + pageId, base64Encode(sealed));
}

/** The page goes on after all: it writes its drafts itself. */
export function dropClosingDrafts(userId: number): void {
  safeStorage.remove(prefixOf(userId) + pageId);
}

export function clearClosingDrafts(userId: number): void {
  if (cipher?.userId === userId) cipher = null;
  for (const name of entriesOf(userId)) safeStorage.remove(name);
}
