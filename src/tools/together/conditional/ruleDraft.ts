import type { Board } from '@/contract/boards';
import type { UnlockRule } from '@/contract/together';
import { futureTimeOf, hoursFrom, toLocalDateTimeInput } from '@/tools/reminders/reminderDates';

/** The fields of all rules. Each keeps what was typed while another rule is looked at. */
export interface RuleDraft {
  type: UnlockRule['type'];
  /** Of a date-time field. */
  at: string;
  minutes: number;
  label: string;
  lat: number;
  lng: number;
  radius: number;
  boardId: string;
  cardId: string;
  pollId: string;
}

const defaultUnlockTime = (): string => toLocalDateTimeInput(hoursFrom(new Date(), 24));

export const newRuleDraft = (): RuleDraft => ({
  type: 'at',
  at: defaultUnlockTime(),
  minutes: 60,
  label: '',
  lat: Number.NaN,
  lng: Number.NaN,
  radius: 300,
  boardId: '',
  cardId: '',
  pollId: '',
});

/** Null when its time does not lie ahead: the message would open at once. */
export function ruleOf(draft: RuleDraft, board: Board | undefined): UnlockRule | null {
  const { type, at, minutes, label, lat, lng, radius, boardId, cardId, pollId } = draft;
  switch (type) {
    case 'at': {
      const time = futureTimeOf(at || defaultUnlockTime());
      return time && { type, at: time.toISOString() };
    }
    case 'delay':
      return { type, seconds: minutes * 60 };
    case 'location':
      return { type, label, lat, lng, radius };
    case 'board': {
      const title = board?.cards.find(({ id }) => id === cardId)?.title ?? '';
      return { type, boardId, cardId, label: title };
    }
    case 'poll':
      return { type, pollId };
    default:
      return { type };
  }
}
