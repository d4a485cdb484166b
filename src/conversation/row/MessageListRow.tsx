import { memo } from 'react';
import { useLanguage } from '@/i18n/translate';
import { CallPill, readCallEvent } from './CallPill';
import { MessageRow, type MessageRowProps } from './MessageRow';

/** What the list draws for a message: a call is a line of its own, everything else a bubble. */
export const MessageListRow = memo(function MessageListRow(props: MessageRowProps) {
  useLanguage();
  const { message } = props;
  return message.type === 'call' ? (
    <CallPill event={readCallEvent(message)} />
  ) : (
    <MessageRow {...props} />
  );
});
