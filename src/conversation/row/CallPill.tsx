/*
 * Turns a call event into one translated sentence and shows it as a line with an icon.
 * describeCall picks the sentence from type, status and length; CallPill uses the result both as
 * the visible text and as the accessible label, so the two cannot differ.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import type { CallEvent } from '@/messaging/dialogs/callEvent';
import { ArrowDownLeftIcon, PhoneIcon } from '@/ui/icons';
import { describeLength } from './describeLength';

/**
 * Only the lasted sentences have a {0}, which describeCall fills with the length.
 */
const sentences = {
  voice: {
    missed: text('Missed Voice call'),
    declined: text('Voice call declined'),
    lasted: text('Voice call · {0}'),
    ended: text('Voice call ended'),
    other: text('Voice call'),
  },
  video: {
    missed: text('Missed Video call'),
    declined: text('Video call declined'),
    lasted: text('Video call · {0}'),
    ended: text('Video call ended'),
    other: text('Video call'),
  },
};

export function describeCall({ callType, status, duration }: CallEvent): string {
  // Any type other than video is worded as a voice call.
  const sentence = sentences[callType === 'video' ? 'video' : 'voice'];
  // A missing or unreadable duration becomes 0.
  const seconds = Number(duration) || 0;
  if (status === 'missed') return translate(sentence.missed);
  if (status === 'declined') return translate(sentence.declined);
  if (status !== 'ended') return translate(sentence.other);
  // An ended call of 65 seconds names its length; one of 0 seconds just says that it ended.
  return seconds > 0
    ? translate(sentence.lasted, [describeLength(seconds)])
    : translate(sentence.ended);
}

/** A call between two people, as a line of its own. */
export function CallPill({ event }: { event: CallEvent }) {
  const description = describeCall(event);
  return (
    <p role="note" aria-label={description} className="day-mark">
      {/* No characters: phones draw both as coloured emoji. */}
      {event.status === 'missed' ? <ArrowDownLeftIcon size={14} /> : <PhoneIcon size={14} />}{' '}
      {description}
    </p>
  );
}
