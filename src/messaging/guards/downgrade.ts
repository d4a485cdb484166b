import { isApiError } from '@/api/errors';
import { requireSendSecurityLevel } from '@/crypto/securityLevels';
import { whenListed } from '@/messaging/dialogs/dialogsQuery';
import { notVerified } from '@/messaging/send/sendError';
import { requireSession } from '@/session/session';
import { type Audience, requireSameReaders } from './audience';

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
    // One answer is not enough to send something in the clear.
    if (dialogType === 'channel') await whenListed(dialogId);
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
