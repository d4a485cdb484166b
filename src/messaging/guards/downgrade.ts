import { isApiError } from '@/api/errors';
import type { DialogType } from '@/contract/dialogs';
import { requireSendSecurityLevel } from '@/crypto/securityLevels';
import { safeStorage } from '@/lib/storage';
import { timeOf } from '@/lib/timeOf';
import { notVerified } from '@/messaging/send/sendError';
import { requireSession } from '@/session/session';
import { type Audience, requireSameReaders } from './audience';

const KEY = 'osmire.encrypted-since';

function readStart(): number {
  const known = Number(safeStorage.get(KEY));
  if (known > 0) return known;
  const now = Date.now();
  safeStorage.set(KEY, String(now));
  return now;
}

/** From here on this device believes no new message without encryption, except in channels. */
const encryptedSince = readStart();

/**
 * Whether a message without encryption can be genuine. Private conversations have such ones from long ago; today
 * nobody can send them, so that a new one is from the server itself, in somebody's name.
 */
export function mayBePlain(type: DialogType | undefined, createdAt: string): boolean {
  return type === 'channel' || timeOf(createdAt) < encryptedSince;
}

/** What the conversation demands: null where messages travel plain, which only channels do. */
export async function requireProtection(
  userId: number,
  target: Audience,
  { offline }: { offline: string },
): Promise<'OMR1' | 'OGS1' | null> {
  const { dialogId, dialogType } = target;
  try {
    // The next account may be the other person, to whom this conversation has another reader.
    requireSession(userId);
    await requireSameReaders(userId, target);
    const level = await requireSendSecurityLevel(dialogId, dialogType);
    if (dialogType === 'channel' && level === 'off') return null;
    if (dialogType === 'direct' && level === 'ratchet') return 'OMR1';
    if (dialogType === 'group' && level === 'senderkey') return 'OGS1';
    throw new Error('The conversation has an unexpected level of protection');
  } catch (error) {
    if (isApiError(error)) throw notVerified(offline, error.isRetryable);
    throw notVerified(error instanceof Error ? error.message : offline);
  }
}
