/*
 * Offers to turn a chat message into a board card, and shows a link to the board once that is
 * done. The slot checks settings, user and message id before it mounts the chip. The chip reads
 * the dismissed and sent marks from device storage when it mounts and follows its own state from
 * then on. When the review reports a board through onAdded, the suggestion gives way to the link.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { Link } from 'react-router';
import { NoticeDetails } from '@/conversation/row/noticed/NoticeDetails';
import { translate } from '@/i18n/translate';
import { safeStorage } from '@/lib/storage';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { IconButton } from '@/ui/controls/IconButton';
import { BoardsIcon, XIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { detectBoardAction } from './boardAction';
import { chipKey, type SourceMessage } from './boardCard';
import { suggestionLabel } from './suggestionLabel';

const BoardCardReview = lazyPart(async () => ({
  default: (await import('./BoardCardReview')).BoardCardReview,
}));

interface BoardShortcutChipProps extends SourceMessage {
  /** Of the message, without marks: what is looked at, and what titles are made of. */
  words: string;
  more: ReactNode;
}

/** Needs no consent for the conversation: nothing leaves the device before somebody adds the card. */
export function BoardShortcutChipSlot(props: BoardShortcutChipProps) {
  const { dialogId, messageId, text } = props;
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const isOn = useAiSettingsStore(
    ({ enabled, smartActionDetection }) => enabled && smartActionDetection,
  );
  if (!isOn || userId === 0 || messageId <= 0) return null;
  // The key remounts the chip when the user, message or text changes, so that the marks are read
  // again instead of staying those of the message before.
  return (
    <BoardShortcutChip
      key={`${userId} ${dialogId} ${messageId} ${text}`}
      userId={userId}
      {...props}
    />
  );
}

function BoardShortcutChip(props: BoardShortcutChipProps & { userId: number }) {
  const { userId, words, more, ...message } = props;
  const { text, createdAt } = message;
  // The quote mark is looked for in the raw text, because words has lost its marks and
  // detectBoardAction could no longer see a leading '>'.
  const action = useMemo(
    () => (text.trimStart().startsWith('>') ? null : detectBoardAction(words, createdAt)),
    [text, words, createdAt],
  );
  const dismissedKey = chipKey('dismissed', userId, message);
  const [isDismissed, setDismissed] = useState(() => safeStorage.get(dismissedKey) === '1');
  const [sentTo, setSentTo] = useState(() => safeStorage.get(chipKey('sent', userId, message)));
  // Each press of Review raises count, which is also the key of the review, so it opens with fresh
  // fields. Closing clears only isOpen and leaves it mounted; a count of 0 means that it was never
  // asked for.
  const [review, setReview] = useState({ isOpen: false, count: 0 });
  // What was saved stands there, whatever is found in the message by now.
  if (!sentTo && (action === null || isDismissed)) return null;
  return (
    <div className="notice" data-suggested={!sentTo || undefined}>
      <div className="notice-line">
        <BoardsIcon size={18} />
        <div className="notice-text">
          <b>{sentTo || !action ? translate('Saved to board') : suggestionLabel(action.kind)}</b>
          <NoticeDetails title={action?.title ?? words} />
        </div>
        {sentTo ? (
          <Link className="notice-do" to={`/chat/boards/${encodeURIComponent(sentTo)}`}>
            {translate('Open board')}
          </Link>
        ) : (
          <>
            <button
              type="button"
              className="notice-do"
              onClick={() => setReview({ isOpen: true, count: review.count + 1 })}
            >
              {translate('Review')}
            </button>
            <IconButton
              size="sm"
              label={translate('Dismiss suggestion')}
              onClick={() => {
                // The stored mark serves later mounts, while the state hides the chip now, since
                // storage is read only at mount.
                safeStorage.set(dismissedKey, '1');
                setDismissed(true);
              }}
            >
              <XIcon />
            </IconButton>
            {more}
          </>
        )}
      </div>
      {review.count > 0 && action && (
        <BoardCardReview
          key={review.count}
          open={review.isOpen}
          onClose={() => setReview({ ...review, isOpen: false })}
          userId={userId}
          message={message}
          action={action}
          onAdded={setSentTo}
        />
      )}
    </div>
  );
}
