import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { normalizePublicKeyText } from '@/crypto/protocol/publicIdentity';
import { base64Decode, base64Encode } from '@/lib/bytes';
import { sendPageEvent } from '@/lib/pageEvents';
import { whenAccountLeaves } from '@/session/accounts';
import { readCachedUser } from '@/session/cachedUser';
import { isSignedIn } from '@/session/session';
import {
  deleteCacheEntry,
  readCacheEntry,
  saveCacheEntry,
  validCacheValue,
} from '@/storage/cacheEntries';
import { deleteCacheFamilies } from '@/storage/deleteCacheFamilies';
import { type Epoch, useE2eeStore } from './e2eeStore';

const ENTRY = 'e2ee-epoch';
const REPLACED = 'e2ee-replaced';

/** Devices keep the byte values. Another text for the same keys would empty their caches. */
const epochText = ({ p256, mlKem }: Epoch) =>
  `p:${base64Decode(p256).join()}|q:${base64Decode(mlKem).join()}`;

function readEpochText(value: unknown): Epoch | null {
  const bytes = typeof value === 'string' ? /^p:([\d,]+)\|q:([\d,]+)$/.exec(value)?.slice(1) : null;
  const [p256, mlKem] = (bytes ?? []).map((list) =>
    normalizePublicKeyText(base64Encode(Uint8Array.from(list.split(','), Number))),
  );
  return p256 && mlKem ? { p256, mlKem } : null;
}

/** Under which keys the memory of this page was filled; another tab may have saved newer ones already. */
let appliedHere: string | null = null;

/** Drops what these keys cannot open. */
type DropUnreadable = (userId: number, epoch: Epoch) => void;

const dropping: DropUnreadable[] = [];

/** For whoever holds what is encrypted for the account. */
export function beforeKeysComeIntoUse(drop: DropUnreadable): void {
  dropping.push(drop);
}

whenAccountLeaves(() => Promise.all([ENTRY, REPLACED].map(deleteCacheEntry)));

/**
 * Drops what was made for other keys than those of the account now. Runs before they come into use, so that no screen
 * shows as readable what they cannot open. Whatever the server gives of that later stays, and says so itself.
 */
export async function applyEncryptionEpoch(
  userId: number,
  publicKeyB64: string,
  pqPublicKeyB64: string,
): Promise<void> {
  const epoch: Epoch = {
    p256: normalizePublicKeyText(publicKeyB64),
    mlKem: normalizePublicKeyText(pqPublicKeyB64),
  };
  const value = epochText(epoch);
  const saved = await readCacheEntry(ENTRY);
  if (!isSignedIn(userId)) return;
  const changed =
    validCacheValue(saved, userId) !== value || (appliedHere !== null && appliedHere !== value);
  appliedHere = value;
  // Saved again at every start: on a device in daily use the same keys never count as new ones.
  const saveEpoch = saveCacheEntry(ENTRY, () => value);
  if (changed) {
    for (const drop of dropping) drop(userId, epoch);
    // The list shows each conversation's last message.
    void queryClient.resetQueries({ queryKey: queryKeys.dialogs });
    sendPageEvent('osmire:e2ee-epoch-changed');
  }
  await Promise.all([
    saveEpoch,
    deleteCacheEntry(REPLACED),
    changed && deleteCacheFamilies(/^osmire-media-/),
  ]);
}

/**
 * What this device has read can be shown while it opens its keys and asks the server for their standing, which takes a
 * slow phone seconds.
 */
export async function restoreEpoch(userId: number): Promise<void> {
  const [saved, replaced] = await Promise.all([ENTRY, REPLACED].map(readCacheEntry));
  const lastEpoch = readEpochText(validCacheValue(saved, userId));
  if (replaced === undefined && readCachedUser()?.id === userId)
    useE2eeStore.setState({ lastEpoch });
}

/** The account has other keys than this device: the next start shows nothing before it has asked again. */
export function noteReplacedKeys(): Promise<void> {
  return saveCacheEntry(REPLACED, () => true);
}
