/*
 * Chooses the line under the name of a conversation from facts handed in by the caller. The checks
 * run from the most fleeting fact to the most lasting: typing, a live room, the other person's
 * presence, the number of members, and finally the bare kind of conversation. The first that
 * applies returns, so a later one never shows beside it.
 */
import type { ReactNode } from 'react';
import { formatCallDuration } from '@/calls/formatCallDuration';
import type { DialogDetail } from '@/contract/dialogs';
import type { RoomPresence } from '@/contract/rooms';
import { formatLastSeen } from '@/i18n/dates';
import { formatNumber, plural, translate } from '@/i18n/translate';

export interface SubtitleFacts {
  typing: string | undefined;
  room: RoomPresence | undefined;
  /** Epoch milliseconds. */
  now: number;
  /** Absent unless the conversation is one of two people. */
  person: { isOnline: boolean; lastSeen: string | null } | undefined;
  detail: Pick<DialogDetail, 'type' | 'participantCount'>;
}

function membersText(type: DialogDetail['type'], count: number): string {
  // The raw count picks the singular or plural, while the formatted one is shown: 1234 becomes
  // '1,234 members'.
  const shown = [formatNumber(count)];
  if (type === 'channel') {
    return translate(plural(count, '{0} subscriber', '{0} subscribers'), shown);
  }
  return translate(plural(count, '{0} member', '{0} members'), shown);
}

/** The line under the name: the first of these that there is something to say about. */
export function headerSubtitle({ typing, room, now, person, detail }: SubtitleFacts): ReactNode {
  if (typing !== undefined) {
    return <span className="text-accent-ink">{translate('{0} is typing…', [typing])}</span>;
  }
  if (room?.active) {
    // The duration depends on `now`, so it moves on only when the caller passes a newer time.
    const values = [formatCallDuration(room.startedAt, now), room.participantCount];
    return (
      <span className="room-live">
        <i aria-hidden="true" />
        {translate('Room live · {0} · {1} in room', values)}
      </span>
    );
  }
  if (person !== undefined) return formatLastSeen(person.lastSeen, person.isOnline);
  const { type, participantCount } = detail;
  // A count of 0 is not shown as a number but falls through to the kind.
  if (participantCount > 0) return membersText(type, participantCount);
  return type === 'channel' ? translate('Channel') : translate('Group');
}
