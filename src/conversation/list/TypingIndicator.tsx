/*
 * Turns the names from useTypists into one line under the messages: a single name is spelled out,
 * several become a count.
 */
import '@/ui/controls/typingDots.css';
import { translate, useLanguage } from '@/i18n/translate';
import { useTypists } from '@/messaging/dialogs/useTypists';
import { Avatar } from '@/ui/controls/Avatar';

interface TypingIndicatorProps {
  dialogId: number;
  isDirect: boolean;
}

/** Who is writing. Its room is always there: the messages don't move when somebody begins or stops. */
export function TypingIndicator({ dialogId, isDirect }: TypingIndicatorProps) {
  useLanguage();
  const names = useTypists(dialogId);
  // Undefined when nobody writes, which leaves the room empty; among several, the one whose avatar
  // stands beside the count.
  const [first] = names;
  // Two names give "2 people are typing"; the empty fallback name is never drawn.
  const words =
    names.length > 1
      ? translate('{0} people are typing', [names.length])
      : translate('{0} is typing', [first ?? '']);
  return (
    <div className="typing-room">
      {first !== undefined && (
        <div className="typing appear">
          {!isDirect && <Avatar name={first} size={20} />}
          <span className={isDirect ? 'sr-only' : 'truncate'}>{words}</span>
          <span aria-hidden="true" className="typing-dots">
            <i />
            <i />
            <i />
          </span>
        </div>
      )}
    </div>
  );
}
