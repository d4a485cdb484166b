/*
 * Draws one icon for the state of a message, and the first match wins: the local status 'sending'
 * or 'failed', then seenAt, then deliveredAt, else sent. Seen and delivered share an icon and
 * differ in class and label.
 */
import type { ChatMessage } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { ClockIcon, ErrorIcon, ReadIcon, SentIcon } from '@/ui/icons';

type Delivery = Pick<ChatMessage, '_status' | 'seenAt' | 'deliveredAt'>;

/** How far an own message has come. */
export function MessageStatusTicks({ message, id }: { message: Delivery; id?: string }) {
  const { _status, seenAt, deliveredAt } = message;
  const look = { id, size: 15, strokeWidth: 2.2, role: 'img' };
  if (_status === 'sending') {
    // The size stands after the spread, so the clock gets 13 instead of the shared 15.
    return <ClockIcon {...look} size={13} aria-label={translate('Sending')} />;
  }
  if (_status === 'failed') {
    return <ErrorIcon {...look} className="tick-failed" aria-label={translate('Not delivered')} />;
  }
  if (seenAt) {
    return <ReadIcon {...look} className="tick-seen" aria-label={translate('Seen')} />;
  }
  return deliveredAt ? (
    <ReadIcon {...look} className="tick-quiet" aria-label={translate('Delivered')} />
  ) : (
    <SentIcon {...look} className="tick-quiet" aria-label={translate('Sent')} />
  );
}
