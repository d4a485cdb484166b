/*
 * Shows one conversation with people as a link, with its menu beside the link, not inside it. The
 * first line comes from the dialog and its display info; SecondLine picks between typing, draft
 * and last message. SecondLine subscribes to typists, drafts and live calls by itself, so those
 * changes render it again without the whole row. A long press on the link opens the menu through a
 * ref that the menu fills, and pointing at, focusing or clicking the link starts loading the
 * conversation early.
 */
import { memo, useRef } from 'react';
import { Link } from 'react-router';
import { queryClient } from '@/api/queryClient';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { useRoomStore } from '@/calls/rooms/roomStore';
import type { DialogSummary } from '@/contract/dialogs';
import { formatListTimestamp } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { dialogQuery } from '@/messaging/api/queries';
import { DialogAvatar } from '@/messaging/dialogs/DialogAvatar';
import { assistantSubtitle, getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { useTypists } from '@/messaging/dialogs/useTypists';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { useIsOnline } from '@/messaging/sync/useIsOnline';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { classNames } from '@/ui/classNames';
import { CountBadge } from '@/ui/controls/CountBadge';
import { PersonName } from '@/ui/controls/PersonName';
import { PlatformRoleBadge } from '@/ui/controls/PlatformRoleBadge';
import { MutedIcon, PinIcon, VideoIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { DialogRowMenu } from './DialogRowMenu';
import { LastMessage } from './LastMessage';
import { useLongPress } from './useLongPress';
import '@/ui/controls/typingDots.css';
import './rows.css';

interface DialogRowProps {
  dialog: DialogSummary;
  /** Its conversation is open. */
  active: boolean;
  /** Tab stops at one row of the list; the arrow keys lead to the others. */
  isTabStop?: boolean;
}

/**
 * A null name gives the bare word, which is enough where just one other person can be typing. The
 * dots are decoration and hidden from screen readers.
 */
function TypingLine({ name }: { name: string | null }) {
  return (
    <span className="row-last text-accent-ink">
      {name === null ? translate('typing') : translate('{0} is typing', [name])}
      <span className="typing-dots" aria-hidden="true">
        <i />
        <i />
        <i />
      </span>
    </span>
  );
}

function DraftLine({ draft }: { draft: string }) {
  return (
    <span className="row-last">
      <span className="text-danger">{translate('Draft:')}</span> <bdi>{isolateNumbers(draft)}</bdi>
    </span>
  );
}

/**
 * Exactly one of three texts shows, in this order: somebody typing, an unsent draft, the last
 * message. A live call and the unread count stand beside whichever it is. The count is also the
 * badge's key, so going from 2 to 3 mounts a new badge and its count-pop class takes effect
 * afresh.
 */
function SecondLine({ dialog, active }: Pick<DialogRowProps, 'dialog' | 'active'>) {
  const { dialogId, lastMessage, savedMessages, unreadCount } = dialog;
  // Just the first typist is taken, so in a group with several people writing one name is shown;
  // undefined means that nobody is.
  const [typist] = useTypists(dialogId);
  // Whoever writes sees it in the field: the row need not follow each key.
  const draft = useChatUiStore(({ drafts }) => (active ? '' : (drafts[dialogId] ?? '')));
  const isMuted = useChatPrefsStore(({ muted }) => muted[dialogId] === true);
  const isLive = useRoomStore(({ presence }) => presence[dialogId]?.active === true);
  // A draft of nothing but spaces or line breaks does not count, and the last message stays
  // visible.
  const showsDraft = draft.trim() !== '';
  // Saved messages have a subtitle above this line, so with nothing to tell the line is left out
  // altogether. Other conversations keep it even when empty. This return must stay below the
  // hooks, which have to run in every render.
  const isBare = savedMessages && !lastMessage && !showsDraft && !typist && unreadCount === 0;
  if (isBare) return null;
  // The name is passed on for groups alone: with one other person, the row's title already says
  // who is typing.
  const { isGroup } = getDialogDisplayInfo(dialog);
  return (
    <span className="row-line">
      {typist !== undefined && <TypingLine name={isGroup ? typist : null} />}
      {typist === undefined && showsDraft && <DraftLine draft={draft} />}
      {typist === undefined && !showsDraft && <LastMessage dialog={dialog} />}
      {isLive && (
        <span className="badge badge-success">
          <VideoIcon size={11} />
          {translate('Live')}
        </span>
      )}
      <CountBadge
        key={unreadCount}
        count={unreadCount}
        role="img"
        aria-label={translate('{0} unread', [unreadCount])}
        className={classNames('count-pop', isMuted && 'count-quiet')}
      />
    </span>
  );
}

/**
 * Safe to call repeatedly: prefetchQuery joins a request under way, skips data that is still fresh
 * and does not reject. Touch is left out on pointer enter, since a finger that lands may only be
 * scrolling; a tap still gets here through the click.
 */
function prefetch(dialogId: number): void {
  void queryClient.prefetchQuery(dialogQuery(dialogId));
}

/** A conversation with people in the list. */
export const DialogRow = memo(function DialogRow({
  dialog,
  active,
  isTabStop = true,
}: DialogRowProps) {
  // Called for its subscription alone: memo would otherwise keep the old language while the props
  // are unchanged.
  useLanguage();
  const { dialogId, savedMessages, participant, pinnedAt, lastMessage, type } = dialog;
  const { name, isGroup, peerId } = getDialogDisplayInfo(dialog);
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  // Hooks cannot be skipped, so a conversation without a single peer asks for 0. Comparing with
  // true turns an unknown state into offline.
  const isOnline = useIsOnline(peerId ?? 0) === true;
  const isMuted = useChatPrefsStore(({ muted }) => muted[dialogId] === true);
  // Does nothing until the menu's button has mounted and put its own toggle here. A ref suits
  // this, as replacing the function must not render the row again.
  const toggleMenu = useRef(() => {});
  // The ref is read when the press happens, not when the row renders, so the press reaches the
  // latest toggle instead of the empty first one.
  const longPress = useLongPress(() => toggleMenu.current());
  // The assistant is a conversation with oneself.
  const role = type === 'direct' && !savedMessages ? participant?.platformRole : null;
  return (
    <div className="chat-row">
      <Link
        to={`/chat/${dialogId}`}
        className="list-row"
        aria-current={active ? 'page' : undefined}
        tabIndex={isTabStop ? 0 : -1}
        draggable={false}
        {...longPress}
        onPointerEnter={({ pointerType }) => pointerType !== 'touch' && prefetch(dialogId)}
        onFocus={() => prefetch(dialogId)}
        onClickCapture={() => prefetch(dialogId)}
      >
        <DialogAvatar
          dialog={dialog}
          size={isSimple ? 44 : 50}
          showPresence={!isGroup}
          online={isOnline}
        />
        <span className="row-text">
          <span className="row-line">
            <PersonName name={name} role={role} className="row-name" />
            <PlatformRoleBadge role={role} size="sm" />
            {isMuted && (
              <MutedIcon
                role="img"
                aria-label={translate('Muted')}
                size={14}
                className="row-mark"
              />
            )}
            {pinnedAt && (
              <PinIcon role="img" aria-label={translate('Pinned')} size={14} className="row-mark" />
            )}
            <time dateTime={lastMessage?.createdAt}>
              {lastMessage && formatListTimestamp(lastMessage.createdAt)}
            </time>
          </span>
          {savedMessages && <span className="row-last row-subtitle">{assistantSubtitle()}</span>}
          <SecondLine dialog={dialog} active={active} />
        </span>
      </Link>
      <DialogRowMenu dialog={dialog} toggleRef={toggleMenu} isReachable={isTabStop} />
    </div>
  );
});
