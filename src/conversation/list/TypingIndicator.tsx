import '@/ui/controls/typingDots.css';
import { useShallow } from 'zustand/react/shallow';
import { translate, useLanguage } from '@/i18n/translate';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { useAuthStore } from '@/session/authStore';
import { Avatar } from '@/ui/controls/Avatar';

interface TypingIndicatorProps {
  dialogId: number;
  isDirect: boolean;
}

/** Who is writing. Its room is always there: the messages don't move when somebody begins or stops. */
export function TypingIndicator({ dialogId, isDirect }: TypingIndicatorProps) {
  useLanguage();
  const me = useAuthStore(({ user }) => user?.id);
  const names = usePresenceStore(
    useShallow(({ typing }) =>
      Object.entries(typing[dialogId] ?? {})
        .filter(([userId]) => Number(userId) !== me)
        .map(([, { username }]) => username),
    ),
  );
  const [first] = names;
  const words =
    names.length > 1
      ? translate('{0} people are typing', [names.length])
      : translate('{0} is typing', [first ?? '']);
  return (
    <div className="typing-room">
      {first !== undefined && (
        <div className="typing appear">
          {!isDirect && <Avatar name={first} size={20} />}
          <span className={isDirect ? 'sr-only' : undefined}>{words}</span>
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
