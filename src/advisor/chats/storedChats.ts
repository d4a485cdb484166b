import { withCryptoLock } from '@/crypto/cryptoLock';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { safeStorage } from '@/lib/storage';
import { requireSession } from '@/session/session';
import { type AdvisorSession, type ChatChange, parseSessions } from './advisorChat';
import { oldChatsKey } from './oldChats';

const NAME = 'advisor-sessions-v2';

/**
 * Changes the list as it is stored now, and gives the new one. It fails when the stored one cannot be read: what may be
 * readable again tomorrow must not be written over.
 */
export function changeStoredChats(
  userId: number,
  change: ChatChange,
): Promise<readonly AdvisorSession[]> {
  return withCryptoLock(`advisor-chats:${userId}`, async () => {
    const stored = parseSessions(await getAppSecret(userId, NAME, true));
    const known = new Set(stored.map(({ id }) => id));
    const old = parseSessions(safeStorage.get(oldChatsKey(userId))).filter(
      ({ id }) => !known.has(id),
    );
    requireSession(userId);
    const before = old.length > 0 ? [...stored, ...old] : stored;
    const sessions = change(before);
    if (sessions !== stored) {
      await setAppSecret(userId, NAME, JSON.stringify(sessions));
    }
    safeStorage.remove(oldChatsKey(userId));
    return sessions;
  });
}

export const takeOverOldChats = (userId: number) => changeStoredChats(userId, (all) => all);
