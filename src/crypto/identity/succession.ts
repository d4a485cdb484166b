import { askAgain } from '@/api/askAgain';
import { isApiError, mayBeDone } from '@/api/errors';
import { withCryptoLock } from '@/crypto/cryptoLock';
import { deleteAccountSessions } from '@/crypto/direct/sessionStore';
import { deleteAllGroupStates } from '@/crypto/group/groupStateStore';
import {
  getE2eeStatus,
  getUserPublicKey,
  publishPublicKey,
  type RotationConsent,
} from '@/crypto/keyServer';
import { deletePrivatePrekeys } from '@/crypto/prekeys/privatePrekeys';
import { importPrivateKey } from '@/crypto/protocol/envelopes/identityKeys';
import { isSamePublicKey } from '@/crypto/protocol/publicIdentity';
import { findAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';
import { TaskChains } from '@/lib/taskChains';
import { requireSession } from '@/session/session';
import { type AccountIdentity, deleteIdentity, loadIdentity, saveIdentity } from './keystore';

/*
 * How one identity follows another. The server shows a new key from the moment it is published, so the
 * device seals it first: whoever closes the page in between still holds what the server shows, and the
 * next start finishes the change.
 */

const SUCCESSOR = 'identity-successor';

type Successor = Omit<AccountIdentity, 'privateKey'> & {
  /** Sessions, group keys and prekeys on the device belong to another identity. */
  startsAfresh: boolean;
};

interface PublishOptions extends RotationConsent {
  pqPublicKeyB64: string;
}

/**
 * The server has taken new keys, or may have, and this device could not put them in place. It keeps them sealed, and the
 * next attempt goes on from there.
 */
export class UnfinishedIdentityError extends CodedError {
  override readonly name = 'UnfinishedIdentityError';

  constructor(override readonly cause: unknown) {
    super(
      text(
        'Osmire could not finish setting up your new encryption keys. They are safe on this device: check your connection and retry.',
      ),
      'IDENTITY_UNFINISHED',
    );
  }
}

/**
 * Keeps changes of the account's identity and of its recovery key apart, in all tabs. It is the outermost
 * lock: every other one may be taken inside.
 */
export function withKeyLife<T>(userId: number, work: () => Promise<T>): Promise<T> {
  return withCryptoLock(`key-life:${userId}`, work);
}

/**
 * In this tab, looking after the keys and replacing them come one after the other: a check that has begun with the old
 * ones would bring them back into use. Comes before `withKeyLife`.
 */
export const keyTurns = new TaskChains<number>();

async function readSuccessor(userId: number): Promise<Successor | null> {
  return JSON.parse((await findAppSecret(userId, SUCCESSOR)) ?? 'null');
}

async function keepSuccessor(next: AccountIdentity, startsAfresh: boolean): Promise<void> {
  const { privateKey: _, ...sealed } = next;
  const successor: Successor = { ...sealed, startsAfresh };
  await setAppSecret(next.userId, SUCCESSOR, JSON.stringify(successor));
}

/** Unlike a deletion, which may fail unnoticed, this holds or throws. */
function forgetSuccessor(userId: number): Promise<void> {
  return setAppSecret(userId, SUCCESSOR, 'null');
}

async function removeBoundToPrevious(userId: number): Promise<void> {
  await Promise.all([
    deleteAccountSessions(userId),
    deleteAllGroupStates(userId),
    deletePrivatePrekeys(userId),
  ]);
}

/** The successor goes last, and before the keys are first used: until then the removal can be repeated. */
async function settle(userId: number, startsAfresh: boolean): Promise<void> {
  if (startsAfresh) await removeBoundToPrevious(userId);
  await forgetSuccessor(userId);
}

const isAnswerLost = (error: unknown) => !isApiError(error) || mayBeDone(error);

/** What the server shows of the account's identity. */
interface Published {
  publicKey: string | null;
  keyVersion: number;
}

async function readPublished(userId: number): Promise<Published> {
  const [{ publicKey }, { keyVersion }] = await Promise.all([
    askAgain(() => getUserPublicKey(userId)),
    askAgain(getE2eeStatus),
  ]);
  return { publicKey, keyVersion };
}

/** Gives the number that the server has for it. */
export function publishIdentity(
  identity: AccountIdentity,
  options: PublishOptions,
): Promise<number> {
  return askAgain(() => tryToPublish(identity, options));
}

async function tryToPublish(
  identity: AccountIdentity,
  { pqPublicKeyB64, ...consent }: PublishOptions,
): Promise<number> {
  requireSession(identity.userId);
  try {
    const { keyVersion } = await publishPublicKey(
      identity.publicKeyB64,
      pqPublicKeyB64,
      consent,
      identity.signingPublicKeyB64,
    );
    return keyVersion;
  } catch (error) {
    if (!isAnswerLost(error)) throw error;
    const published = await readPublished(identity.userId).catch((unread: unknown) => {
      throw new UnfinishedIdentityError(unread);
    });
    if (!isSamePublicKey(published.publicKey, identity.publicKeyB64)) throw error;
    return published.keyVersion;
  }
}

/**
 * Publishes an identity and puts it in the place of the device's present one, with which everything bound
 * to that goes too. Until the server has accepted it, nothing of the present one changes. Runs under
 * `withKeyLife`, which the caller holds.
 */
export async function installIdentity(
  next: AccountIdentity,
  options: PublishOptions,
): Promise<AccountIdentity> {
  const { userId } = next;
  await finishEarlierChange(userId);
  // What cannot be read may still be the account's only identity, and is not overwritten early.
  const present = await loadIdentity(userId).catch(() => null);
  const startsAfresh = !isSamePublicKey(present?.publicKeyB64, next.publicKeyB64);
  if (present === undefined) await saveIdentity(next);
  else await keepSuccessor(next, startsAfresh);

  let keyVersion: number;
  try {
    keyVersion = await publishIdentity(next, options);
  } catch (error) {
    if (!(error instanceof UnfinishedIdentityError) && !isAnswerLost(error)) {
      await (present === undefined ? deleteIdentity(userId) : forgetSuccessor(userId));
    }
    throw error;
  }
  try {
    const installed = { ...next, keyVersion };
    await saveIdentity(installed);
    await settle(userId, startsAfresh);
    return installed;
  } catch (error) {
    throw new UnfinishedIdentityError(error);
  }
}

/** Answers the identity that the device holds afterwards, or null when nothing has changed. */
async function finishSuccession(
  userId: number,
  published: Published | null,
): Promise<AccountIdentity | null> {
  const [successor, present] = await Promise.all([
    readSuccessor(userId),
    // A damaged one must not stand in the way of what follows it.
    loadIdentity(userId).catch(() => null),
  ]);
  if (successor === null) return present ?? null;
  const { startsAfresh, ...next } = successor;
  if (isSamePublicKey(present?.publicKeyB64, next.publicKeyB64)) {
    await settle(userId, startsAfresh);
    return present ?? null;
  }
  if (published === null || !isSamePublicKey(published.publicKey, next.publicKeyB64)) return null;
  const installed: AccountIdentity = {
    ...next,
    keyVersion: published.keyVersion,
    privateKey: await importPrivateKey(next.privateJwk),
  };
  await saveIdentity(installed);
  await settle(userId, startsAfresh);
  return installed;
}

/**
 * Finishes a change that a closed page has left half done. Answers the identity that the device holds
 * afterwards, or null when there was nothing to finish.
 */
export async function resumeSuccession(
  userId: number,
  published: Published | null,
): Promise<AccountIdentity | null> {
  if ((await readSuccessor(userId)) === null) return null;
  // Another tab may have been at work on it until now.
  return withKeyLife(userId, () => finishSuccession(userId, published));
}

/** The server may show the keys of an earlier change whose answer was lost. Nobody else has them. */
async function finishEarlierChange(userId: number): Promise<void> {
  if ((await readSuccessor(userId)) === null) return;
  try {
    await finishSuccession(userId, await readPublished(userId));
  } catch (error) {
    throw new UnfinishedIdentityError(error);
  }
}
