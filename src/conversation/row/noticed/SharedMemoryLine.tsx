/*
 * Offers to keep a message as a shared memory if `detectMemoryCategory` finds a category in
 * `withoutQuotes(text)`, though a press hands over the full text.
 */
import { translate } from '@/i18n/translate';
import { detectMemoryCategory } from '@/tools/together/memories/memoryCategories';
import { HeartIcon } from '@/ui/icons';
import { withoutQuotes } from './unquotedWords';

export interface SharedMemoryLineProps {
  messageId: number;
  text: string;
  onSharedMemory: (messageId: number, text: string) => void;
}

/** Asks whether the two people want to remember what a message says. */
export function SharedMemoryLine({ messageId, text, onSharedMemory }: SharedMemoryLineProps) {
  // A press passes the id on, so a message whose id is 0 or below gets no offer.
  if (messageId <= 0 || !detectMemoryCategory(withoutQuotes(text))) return null;
  return (
    <button
      type="button"
      className="notice notice-line notice-question"
      data-suggested
      onClick={() => onSharedMemory(messageId, text)}
    >
      <HeartIcon size={18} />
      <span className="notice-text">
        <b>{translate('Add to shared memory?')}</b>
      </span>
    </button>
  );
}
