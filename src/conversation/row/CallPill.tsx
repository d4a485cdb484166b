import type { ChatMessage } from '@/contract/messages';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isRecord } from '@/lib/isRecord';
import { ArrowDownLeftIcon, PhoneIcon } from '@/ui/icons';
import { describeLength } from './describeLength';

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

const sentences = {
  voice: {
    missed: text('Missed Voice call'),
    unanswered: text('Unanswered voice call'),
    declined: text('Voice call declined'),
    lasted: text('Voice call · {0}'),
    ended: text('Voice call ended'),
    other: text('Voice call'),
  },
  video: {
    missed: text('Missed Video call'),
    unanswered: text('Unanswered video call'),
    declined: text('Video call declined'),
    lasted: text('Video call · {0}'),
    ended: text('Video call ended'),
    other: text('Video call'),
  },
};

/** Whoever has called has missed nothing when nobody answers. */
export function describeCall({ callType, status, duration }: CallEvent, isOwn = false): string {
  const sentence = sentences[callType === 'video' ? 'video' : 'voice'];
  const seconds = Number(duration) || 0;
  if (status === 'missed') return translate(isOwn ? sentence.unanswered : sentence.missed);
  if (status === 'declined') return translate(sentence.declined);
  if (status !== 'ended') return translate(sentence.other);
  return seconds > 0
    ? translate(sentence.lasted, [describeLength(seconds)])
    : translate(sentence.ended);
}

/** A call between two people, as a line of its own. */
export function CallPill({ event, isOwn }: { event: CallEvent; isOwn?: boolean }) {
  const description = describeCall(event, isOwn);
  const isMissed = event.status === 'missed' && !isOwn;
  return (
    <p role="note" aria-label={description} className="day-mark">
      {/* No characters: phones draw both as coloured emoji. */}
      {isMissed ? <ArrowDownLeftIcon size={14} /> : <PhoneIcon size={14} />} {description}
    </p>
  );
}
