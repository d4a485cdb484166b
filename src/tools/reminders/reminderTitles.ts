/*
 * Seals reminder titles before they are sent and opens them again for display. A title is
 * encrypted from the account to itself: its own public keys stand for both sides, which is why
 * opening uses the sender role. Sealing throws when keys are missing, while opening puts a notice
 * in place of a title that it cannot read. Both try to bring the keys into use once and then read
 * the store again.
 */
import type { ReminderRecord, SealedReminderTitle } from '@/contract/reminders';
import { privateKeyFor, useE2eeStore } from '@/crypto/identity/e2eeStore';
import { resolveKeyState } from '@/crypto/identity/keyService';
import { decryptMessage, encryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { CodedError } from '@/lib/codedError';
import { currentUserId } from '@/session/authStore';
import { requireSession } from '@/session/session';

/** The server keeps titles that only the own keys open. */

export interface Reminder extends ReminderRecord {
  title: string;
}

class ReminderTitleError extends CodedError<'KEYS_LOCKED' | 'SEALING_FAILED'> {
  override readonly name = 'ReminderTitleError';
}

/**
 * Gives all three keys or null, so that callers need a single check. The store is read on each
 * call, since the keys can change during a wait.
 */
const sealingKeys = () => {
  const { privateKey, publicKeyB64, pqPublicKeyB64 } = useE2eeStore.getState();
  const areReady = privateKey !== null && publicKeyB64 !== null && pqPublicKeyB64 !== null;
  return areReady ? { privateKey, publicKeyB64, pqPublicKeyB64 } : null;
};

async function bringKeysIntoUse(): Promise<void> {
  const userId = currentUserId();
  if (userId !== null) await resolveKeyState(userId);
}

export async function sealReminderTitle(
  userId: number,
  title: string,
): Promise<SealedReminderTitle> {
  if (sealingKeys() === null) await bringKeysIntoUse();
  // The wait for the keys leaves time for another account to sign in, so the session is checked
  // before any key is read for sealing.
  requireSession(userId);
  const keys = sealingKeys();
  if (keys === null) {
    throw new ReminderTitleError(text('Unlock your encryption keys first.'), 'KEYS_LOCKED');
  }
  const { privateKey, publicKeyB64, pqPublicKeyB64 } = keys;
  const sealed = await encryptMessage(title, privateKey, publicKeyB64, {
    senderPublicKeyB64: pqPublicKeyB64,
    peerPublicKeyB64: pqPublicKeyB64,
  });
  const { content, iv, hmac, pqEnvelope } = sealed;
  if (!pqEnvelope || !hmac) {
    throw new ReminderTitleError(text('Reminder encryption failed'), 'SEALING_FAILED');
  }
  // The public key goes along with the title because `openingKeys` looks up the private key by it,
  // even after the account has moved on to other keys.
  return { v: 1, publicKey: publicKeyB64, content, iv, hmac, pqEnvelope };
}

/**
 * Opening 300 titles stops the page for 200 ms, and the list is read again every 30 seconds. What a key has
 * opened, or could not open, goes with that key.
 */
const openedTitles = new WeakMap<CryptoKey, Map<string, Promise<string | null>>>();

function openOnce(
  sealed: SealedReminderTitle,
  privateKey: CryptoKey,
  secretKeyB64: string,
): Promise<string | null> {
  let titles = openedTitles.get(privateKey);
  if (titles === undefined) {
    titles = new Map();
    openedTitles.set(privateKey, titles);
  }
  const { content, iv, hmac, pqEnvelope, publicKey } = sealed;
  // A title sealed anew gets another id, while the same record read again from the server finds
  // its earlier entry.
  const id = `${hmac} ${iv} ${content}`;
  let title = titles.get(id);
  if (title === undefined) {
    title = decryptMessage(sealed, privateKey, publicKey, {
      envelope: pqEnvelope,
      role: 'sender',
      secretKeyB64,
    }).catch(() => null);
    // The promise is kept, not its result, so two readers at the same moment share one decryption.
    titles.set(id, title);
  }
  return title;
}

function openingKeys({ publicKey }: SealedReminderTitle) {
  const privateKey = privateKeyFor(publicKey);
  const { pqSecretKeyB64 } = useE2eeStore.getState();
  return privateKey !== null && pqSecretKeyB64 !== null ? { privateKey, pqSecretKeyB64 } : null;
}

/** Never fails: a title that cannot be opened says why. */
export async function openReminderTitle(reminder: ReminderRecord): Promise<Reminder> {
  const { sealed_title: sealed, title } = reminder;
  if (!sealed) return { ...reminder, title: title || translate('Legacy reminder') };
  // Only keys that are still loading are worth a wait; in any other state the notice is given at
  // once.
  if (openingKeys(sealed) === null && useE2eeStore.getState().status === 'loading') {
    await bringKeysIntoUse();
  }
  const keys = openingKeys(sealed);
  if (keys === null) {
    return { ...reminder, title: translate('Unlock your keys to view this reminder') };
  }
  const opened = await openOnce(sealed, keys.privateKey, keys.pqSecretKeyB64);
  return {
    ...reminder,
    title: opened ?? translate('This reminder needs its original encryption keys'),
  };
}
