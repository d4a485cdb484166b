import { memo, useRef } from 'react';
import { shallow } from 'zustand/shallow';
import type { BotMessage, BotProfile } from '@/contract/bots';
import { useVisible } from '@/expressions/playback/useCanPlay';
import { BotMessageRow } from './BotMessageRow';

const GROUP_MS = 120_000;

/** What was said on one day. */
interface Day {
  /** When it ends, in local time. */
  midnight: number;
  messages: readonly BotMessage[];
  /** What the person had written last before. */
  request: string;
}

/** The messages are in the order of their times. */
export function splitDays(messages: readonly BotMessage[]): Day[] {
  const days: (Day & { messages: BotMessage[] })[] = [];
  let request = '';
  for (const message of messages) {
    const time = Date.parse(message.createdAt);
    let day = days.at(-1);
    if (day === undefined || time >= day.midnight) {
      day = { midnight: new Date(time).setHours(24, 0, 0, 0), messages: [], request };
      days.push(day);
    }
    day.messages.push(message);
    if (message.role === 'user') request = message.text;
  }
  return days;
}

interface DayRowsProps {
  day: Day;
  bot: BotProfile;
  isBlocked: boolean;
  onCommand: (text: string) => void;
}

/** How each message of a day is drawn among the others. */
function arrange({ messages, ...day }: Day) {
  let { request } = day;
  return messages.map((message, place) => {
    const before = messages[place - 1];
    if (message.role === 'user') request = message.text;
    const gap = Date.parse(message.createdAt) - Date.parse(before?.createdAt ?? '');
    return { message, request, grouped: before?.role === message.role && gap < GROUP_MS };
  });
}

/** Of many days a new message changes one. */
const isSameDay = (a: DayRowsProps, b: DayRowsProps) =>
  a.day.request === b.day.request &&
  shallow(a.day.messages, b.day.messages) &&
  a.bot === b.bot &&
  a.isBlocked === b.isBlocked &&
  a.onCommand === b.onCommand;

export const DayRows = memo(function DayRows({ day, bot, isBlocked, onCommand }: DayRowsProps) {
  const section = useRef<HTMLDivElement>(null);
  // Whenever the bot begins or ends its work, hundreds of answers would change that nobody sees.
  const isClosed = useVisible(section) && isBlocked;
  return (
    <div ref={section}>
      {arrange(day).map(({ message, grouped, request }, place) => (
        <BotMessageRow
          key={message.id}
          message={message}
          bot={bot}
          day={place === 0}
          grouped={grouped}
          disabled={isClosed && message.buttons.length > 0}
          onCommand={onCommand}
          request={message.role === 'bot' ? request : ''}
        />
      ))}
    </div>
  );
}, isSameDay);
