import { memo } from 'react';
import { useLanguage } from '@/i18n/translate';
import { readCallEvent } from '@/messaging/dialogs/callEvent';
import { CallPill } from './CallPill';
import { MessageRow } from './MessageRow';
import type { MessageRowProps } from './messageRowProps';
import { RoomEventCard } from './RoomEventCard';

/** What the list draws for a message: calls and rooms are lines of their own, everything else a bubble. */
export const MessageListRow = memo(function MessageListRow(props: MessageRowProps) {
  useLanguage();
  const { message, isOwn } = props;
  if (message.type !== 'call') return <MessageRow {...props} />;
  const event = readCallEvent(message);
  if (event.kind === 'room') return <RoomEventCard message={message} event={event} isOwn={isOwn} />;
  return <CallPill event={event} />;
});
