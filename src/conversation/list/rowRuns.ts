import type { ChatMessage } from '@/contract/messages';
import { isDifferentDay } from '@/i18n/dates';
import { timeOf } from '@/lib/timeOf';
import type { MessageBoxContent } from './messageBoxes';

const LONGEST_PAUSE = 5 * 60_000;

/** Calls and rooms are lines of their own, without the name that stands above a bubble. */
const isLine = ({ type }: ChatMessage) => type === 'call';

/** Whether one person sent both, close enough to be read as one. */
function isOneRun(a: ChatMessage, b: ChatMessage): boolean {
  return (
    a.senderId === b.senderId &&
    !isLine(a) &&
    !isLine(b) &&
    timeOf(b.createdAt) - timeOf(a.createdAt) < LONGEST_PAUSE &&
    !isDifferentDay(a.createdAt, b.createdAt)
  );
}

interface RowInRun {
  message: ChatMessage;
  startsDay: boolean;
  startsRun: boolean;
  endsRun: boolean;
}

export function findRuns({ messages, before, after }: MessageBoxContent): RowInRun[] {
  return messages.map((message, place) => {
    const previous = messages[place - 1] ?? before;
    const next = messages[place + 1] ?? after;
    return {
      message,
      startsDay: !previous || isDifferentDay(previous.createdAt, message.createdAt),
      startsRun: !previous || !isOneRun(previous, message),
      endsRun: !next || !isOneRun(message, next),
    };
  });
}
