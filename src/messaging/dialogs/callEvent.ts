import type { ChatMessage } from '@/contract/messages';
import { isRecord } from '@/lib/isRecord';

/** What a message of the type `call` tells; anything in it may be missing. */
export type CallEvent = Readonly<Record<string, unknown>>;

export function readCallEvent({ payload }: Pick<ChatMessage, 'payload'>): CallEvent {
  try {
    const event: unknown = JSON.parse(payload ?? '');
    return isRecord(event) ? event : {};
  } catch {
    return {};
  }
}

/** A call between two people that was declined or answered is no news to them. */
export function isTakenCall(message: Pick<ChatMessage, 'type' | 'payload'>): boolean {
  if (message.type !== 'call') return false;
  const { status } = readCallEvent(message);
  return status === 'declined' || status === 'ended';
}
