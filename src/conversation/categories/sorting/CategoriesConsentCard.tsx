/*
 * Asks for consent before AI may read a chat: it tells how many messages are sent, where they go
 * and in what form the result is stored. The card keeps no state and records nothing itself; each
 * button hands the choice to the parent through a callback. The number in the text comes from the
 * constant in sortChat, so it is not written a second time in the words.
 */
import { formatNumber, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { EncryptedIcon } from '@/ui/icons';
import { SORTED_MESSAGES } from './sortChat';

interface CategoriesConsentCardProps {
  /**
   * ChatCategoriesModal stores the consent for this one dialog here, and its own store selector
   * then replaces the card with the list.
   */
  onAllow: () => void;
  onCancel: () => void;
}

/** Says what leaves the device before anything does. */
export function CategoriesConsentCard({ onAllow, onCancel }: CategoriesConsentCardProps) {
  return (
    <div className="grid gap-4">
      <Notice
        icon={<EncryptedIcon />}
        tone="success"
        title={translate('This chat is end-to-end encrypted')}
      >
        {translate('Only you and them can read it — including us.')}
      </Notice>
      <p>
        {translate('To sort this conversation, the AI has to read it. The last')}{' '}
        {formatNumber(SORTED_MESSAGES)} {translate('messages of')} <b>{translate('this chat')}</b>{' '}
        {translate(
          'leave your device and are sent to Osmire AI Pro, which groups them through Osmire’s server.',
        )}
      </p>
      <p className="text-muted">
        {translate(
          'The categories that come back are encrypted again before they are stored, so the other person sees the same list and Osmire sees neither. Nothing is sent unless you ask for it.',
        )}
      </p>
      <div className="flex flex-wrap gap-2">
        <Button onClick={onAllow}>{translate('Allow AI in this chat')}</Button>
        <Button variant="ghost" onClick={onCancel}>
          {translate('Not now')}
        </Button>
      </div>
    </div>
  );
}
