import { queryOptions } from '@tanstack/react-query';
import { repeatIfLost } from '@/api/askAgain';
import { queryClient } from '@/api/queryClient';
import type { CategoriesRecord, CategoriesUpdate } from '@/contract/ai';
import {
  classifySenderIdentity,
  getPeerIdentityPin,
  observePeerIdentity,
} from '@/crypto/direct/peerPins';
import { privateKeyFor, useE2eeStore } from '@/crypto/identity/e2eeStore';
import { decryptMessage, encryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { cachedSecurityLevel } from '@/crypto/securityLevels';
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';
import { onPageEvent } from '@/lib/pageEvents';
import { TaskChains } from '@/lib/taskChains';
import { dialogQuery } from '@/messaging/api/queries';
import { audienceOf, findSealed, requireSameReaders } from '@/messaging/guards/audience';
import { findPeerId } from '@/messaging/guards/placement';
import { currentUserId } from '@/session/authStore';
import { AccountChangedError, currentSession, type Session } from '@/session/session';
import { categoriesQueryKey, type LoadedCategories } from './cachedCategories';
import { deleteAiCategories, getAiCategories, putAiCategories } from './categoriesApi';
import {
  type CategoriesDocument,
  categoryGeneratorName,
  emptyCategoriesDocument,
  parseCategoriesDocument,
  serializeCategoriesDocument,
} from './categoriesDocument';

const failures = {
  LOCKED: text('Could not open folders. Unlock your encryption identity and try again.'),
  KEYS_LOCKED: text('Your encryption identity is locked or incomplete.'),
  PEER_NOT_READY: text('This contact has not finished encryption setup.'),
};

export class CategoriesError extends CodedError<keyof typeof failures> {
  override readonly name = 'CategoriesError';

  constructor(code: keyof typeof failures) {
    super(failures[code], code);
  }
}

export const nothingStored: LoadedCategories = {
  document: emptyCategoriesDocument(),
  generatedBy: null,
  generatedByName: undefined,
  generatedAt: null,
  messageCount: 0,
  coveredTo: null,
  encrypted: false,
  locked: false,
};

/** The JSON text of a sealed record; null when this device cannot open it, or must not believe it. */
async function openSealed(
  { payload, envelope, generatedBy }: CategoriesRecord,
  me: number,
  peerId: number | undefined,
): Promise<string | null> {
  if (envelope === null) return null;
  const { iv, hmac, senderPublicKey, peerPublicKey, pqEnvelope } = envelope;
  const isOwn = generatedBy === me;
  const [ownKey, otherKey] = isOwn
    ? [senderPublicKey, peerPublicKey]
    : [peerPublicKey, senderPublicKey];
  const privateKey = privateKeyFor(ownKey);
  const { pqSecretKeyB64: secretKeyB64 } = useE2eeStore.getState();
  if (!privateKey || !otherKey || (pqEnvelope && !secretKeyB64)) return null;
  // Whoever has the private half of the other key can write such a record, in either name.
  const pin = peerId && (await getPeerIdentityPin(me, peerId));
  if (pin && classifySenderIdentity(pin, otherKey) === 'changed') return null;
  const role = isOwn ? 'sender' : 'peer';
  const pq =
    pqEnvelope && secretKeyB64 ? ({ envelope: pqEnvelope, secretKeyB64, role } as const) : null;
  return decryptMessage({ content: payload, iv, hmac }, privateKey, otherKey, pq).catch(() => null);
}

async function openCategoriesRecord(
  record: CategoriesRecord,
  me: number,
  peerId: number | undefined,
): Promise<LoadedCategories> {
  const { generatedBy, generatedAt, messageCount, coveredTo, encrypted, payload } = record;
  const json = encrypted ? await openSealed(record, me, peerId) : payload;
  return {
    document: parseCategoriesDocument(json),
    generatedBy,
    generatedByName: categoryGeneratorName(record),
    generatedAt,
    messageCount,
    coveredTo,
    encrypted,
    locked: json === null,
  };
}

export async function fetchDialogCategories(
  dialogId: number,
  signal?: AbortSignal,
): Promise<LoadedCategories> {
  const me = currentUserId() ?? 0;
  const record = await getAiCategories(dialogId, signal);
  if (record === null) return nothingStored;
  return openCategoriesRecord(record, me, await findPeerId(dialogId, me));
}

export const categoriesQuery = (dialogId: number) =>
  queryOptions({
    queryKey: categoriesQueryKey(dialogId),
    queryFn: ({ signal }) => fetchDialogCategories(dialogId, signal),
    staleTime: 60_000,
  });

// With other keys, or with a contact's new ones, what was locked may open.
const readAgain = () => void queryClient.invalidateQueries({ queryKey: ['ai-categories'] });
onPageEvent('osmire:e2ee-epoch-changed', readAgain);
useE2eeStore.subscribe(({ privateKey }, before) => {
  if (privateKey !== null && privateKey !== before.privateKey) readAgain();
});

/**
 * Seals the list for the two people. The server does not decide about that: it could name a level at which it reads
 * along, or keys of its own. Plain it goes only where somebody has no keys at all.
 */
async function sealCategories(
  dialogId: number,
  me: number,
  json: string,
): Promise<CategoriesUpdate> {
  const dialog = await queryClient.fetchQuery(dialogQuery(dialogId));
  await requireSameReaders(me, audienceOf(dialog, me));
  const { participant: peer } = dialog;
  const { status, privateKey, publicKeyB64, pqPublicKeyB64 } = useE2eeStore.getState();
  const isPinned = peer !== null && (await getPeerIdentityPin(me, peer.id)) !== undefined;
  const canSeal = isPinned && status !== 'disabled' && status !== 'absent';
  const mayBePlain = !canSeal && cachedSecurityLevel(dialogId) === 'off';
  if (mayBePlain && (await findSealed(me, dialogId)).length === 0) return { payload: json };

  if (!privateKey || !publicKeyB64 || !pqPublicKeyB64) throw new CategoriesError('KEYS_LOCKED');
  if (!peer?.publicKey || !peer.pqPublicKey) throw new CategoriesError('PEER_NOT_READY');
  const { publicKey: peerPublicKey, pqPublicKey: peerPqPublicKey } = peer;
  // Fails when they are not the pinned ones.
  await observePeerIdentity(me, peer.id, {
    p256PublicKey: peerPublicKey,
    mlKem768PublicKey: peerPqPublicKey,
  });
  const { content, ...sealed } = await encryptMessage(json, privateKey, peerPublicKey, {
    senderPublicKeyB64: pqPublicKeyB64,
    peerPublicKeyB64: peerPqPublicKey,
  });
  return {
    ...sealed,
    payload: content,
    senderPublicKey: publicKeyB64,
    peerPublicKey,
    senderPqPublicKey: pqPublicKeyB64,
    peerPqPublicKey,
  };
}

type SortedMessages = Pick<CategoriesUpdate, 'coveredFrom' | 'coveredTo' | 'messageCount'>;

type Change = (document: CategoriesDocument) => CategoriesDocument;

const changes = new TaskChains<number>();

async function applyChange(
  dialogId: number,
  { userId, ended }: Session,
  change: Change,
  sorted?: SortedMessages,
): Promise<void> {
  ended.throwIfAborted();
  const stored = await fetchDialogCategories(dialogId, ended);
  ended.throwIfAborted();
  if (stored.locked) throw new CategoriesError('LOCKED');
  const document = change(stored.document);
  const json = serializeCategoriesDocument(document);
  // What AI has read is news, even when it found nothing.
  if (!sorted && json === serializeCategoriesDocument(stored.document)) return;
  const update = await sealCategories(dialogId, userId, json);
  ended.throwIfAborted();
  const { coveredTo, messageCount } = stored;
  await putAiCategories(dialogId, {
    ...update,
    ...(sorted ?? { coveredTo: coveredTo ?? undefined, messageCount }),
  });
  ended.throwIfAborted();
  await queryClient.invalidateQueries({ queryKey: categoriesQueryKey(dialogId) });
}

/** So soon nobody takes back what they have just seen. */
const OVERWRITTEN_MS = 1000;
const justMade = new Map<number, Change[]>();

/**
 * The server keeps the last list that it gets. Of two devices that save in the same instant, the first one finds its
 * change missing, and makes it again.
 */
function repeatIfOverwritten(dialogId: number, session: Session, change: Change): void {
  const waiting = justMade.get(dialogId);
  if (waiting) {
    waiting.push(change);
    return;
  }
  const made = [change];
  justMade.set(dialogId, made);
  const repeat = (document: CategoriesDocument) =>
    made.reduce((changed, each) => {
      try {
        return each(changed);
      } catch {
        // The folder that it makes is there.
        return changed;
      }
    }, document);
  setTimeout(() => {
    if (justMade.get(dialogId) !== made) return;
    justMade.delete(dialogId);
    changes.run(dialogId, () => applyChange(dialogId, session, repeat)).catch(() => undefined);
  }, OVERWRITTEN_MS);
}

/**
 * Changes the list as it is stored now. It is written as a whole, so that a change of an older one would take back what
 * others have done meanwhile. `change` may run again, on a list that has what it did or lacks it. What it throws, the
 * caller gets. `sorted` says what AI has read for it.
 */
export async function changeCategories(
  dialogId: number,
  change: Change,
  sorted?: SortedMessages,
): Promise<void> {
  const session = currentSession();
  if (session === null) throw new AccountChangedError();
  // Each try begins with what is stored by then, so that none takes back what others have done.
  const apply = () => applyChange(dialogId, session, change, sorted);
  await changes.run(dialogId, () => repeatIfLost(apply));
  repeatIfOverwritten(dialogId, session, change);
}

/** Takes all of them away, for both people. */
export function clearCategories(dialogId: number): Promise<void> {
  const ended = currentSession()?.ended;
  return changes.run(dialogId, async () => {
    ended?.throwIfAborted();
    justMade.delete(dialogId);
    await deleteAiCategories(dialogId);
    await queryClient.invalidateQueries({ queryKey: categoriesQueryKey(dialogId) });
  });
}
