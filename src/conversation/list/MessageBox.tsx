import {
  Fragment,
  memo,
  type RefObject,
  startTransition,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { ChatMessage } from '@/contract/messages';
import { MessageListRow } from '@/conversation/row/MessageListRow';
import type { MessageRowProps } from '@/conversation/row/messageRowProps';
import type { PrivateReactions } from '@/conversation/row/reactions/usePrivateReactions';
import { formatDayLabel } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { cachedPlaintextFor, hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { ErrorBoundary, lacksCode } from '@/ui/controls/ErrorBoundary';
import { expectedBoxHeight, rememberBoxHeight } from './boxHeights';
import { BubblesToCome } from './ListSkeleton';
import type { ListScroll } from './listScroll';
import { MissingMessages } from './MissingMessages';
import { type MessageBoxContent, rowKey } from './messageBoxes';
import { observeNearViewport } from './nearViewport';
import { findRuns } from './rowRuns';

/** The same for all rows of a list. */
export interface RowSettings
  extends Pick<
    MessageRowProps,
    'myId' | 'isGroup' | 'isPrivate' | 'canModerate' | 'isReadOnly' | 'onSharedMemory' | 'onBranch'
  > {
  privateReactions: PrivateReactions;
  firstUnreadId: number;
  /** The messages before which others are missing. */
  gaps: ReadonlySet<number>;
  scroll: RefObject<ListScroll | null>;
  onBoxShown: () => void;
}

interface MessageBoxProps {
  box: MessageBoxContent;
  /** Drawn wherever the list is scrolled to. */
  eager: boolean;
  /** Until its texts are there, it looks like what was there before them. */
  awaited: boolean;
  /** The row that has just come, with its animation. */
  arrivingKey: string | null;
  settings: RowSettings;
}

const hasTextAtHand = (message: ChatMessage) =>
  !message.e2eeEncrypted ||
  message.isDeleted ||
  message.id <= 0 ||
  message._plaintext !== undefined ||
  cachedPlaintextFor(message) !== undefined;

/** Putting it away would stop what plays, lose the focus, or take a menu its message. */
function isInUse(element: HTMLElement): boolean {
  return (
    element.contains(document.activeElement) ||
    element.querySelector('[data-voice-active]') !== null ||
    document.querySelector('[role="dialog"]') !== null ||
    [...element.querySelectorAll<HTMLMediaElement>('audio, video')].some(({ paused }) => !paused)
  );
}

/** Whether the box is to be drawn: near the visible part, or in use. */
function useIsNear(box: MessageBoxContent, eager: boolean) {
  const element = useRef<HTMLDivElement>(null);
  // At the end, others soon take its place, maybe before it is known that somebody reads here.
  const [isNear, setNear] = useState(eager || !('IntersectionObserver' in globalThis));
  const latest = useRef(box);
  useLayoutEffect(() => {
    latest.current = box;
  });

  useEffect(() => {
    const target = element.current;
    if (target === null || !('IntersectionObserver' in globalThis)) return;
    let isInside = false;
    const leave = () => {
      if (isInside || isInUse(target)) return;
      setNear(false);
    };
    // The focus has not arrived anywhere yet when it leaves.
    const leaveSoon = () => setTimeout(leave);
    const stop = observeNearViewport(target, ({ isIntersecting, boundingClientRect }) => {
      isInside = isIntersecting;
      if (isInside) {
        // Drawn between the frames, a few milliseconds each: scrolling goes first.
        startTransition(() => setNear(true));
        return;
      }
      if (target.hasAttribute('data-drawn')) {
        rememberBoxHeight(latest.current, boundingClientRect.height);
      }
      leave();
    });
    const ends = ['pause', 'ended', 'focusout'] as const;
    for (const end of ends) target.addEventListener(end, leaveSoon, true);
    return () => {
      stop();
      for (const end of ends) target.removeEventListener(end, leaveSoon, true);
    };
  }, []);
  return { element, isNear };
}

export const MessageBox = memo(function MessageBox({
  box,
  eager,
  awaited,
  arrivingKey,
  settings,
}: MessageBoxProps) {
  const { element, isNear } = useIsNear(box, eager);
  const { myId, onBoxShown } = settings;
  const isWanted = eager || isNear;
  // Rows that come before their texts would change their height when these arrive.
  const [isDrawn, setDrawn] = useState(false);
  if (isWanted !== isDrawn && (!isWanted || box.messages.every(hasTextAtHand))) {
    setDrawn(isWanted);
  }

  const { messages } = box;
  useEffect(() => {
    if (!isWanted || isDrawn) return;
    let isCurrent = true;
    const draw = () =>
      startTransition(() => {
        if (isCurrent) setDrawn(true);
      });
    hydrateDialogPlaintext(myId, messages).then(draw, draw);
    return () => {
      isCurrent = false;
    };
  }, [isWanted, isDrawn, messages, myId]);

  useLayoutEffect(() => {
    if (isDrawn) onBoxShown();
  }, [isDrawn, onBoxShown]);

  const wasEmpty = useRef(false);
  useLayoutEffect(() => {
    const box = element.current;
    if (!isDrawn) wasEmpty.current = true;
    if (!isDrawn || box === null) return;
    const settle = () => box.setAttribute('data-settled', '');
    let frame = 0;
    // The browser chooses whose place it keeps as late as with the layout that draws an empty box.
    if (wasEmpty.current) {
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(settle);
      });
    } else settle();
    return () => {
      cancelAnimationFrame(frame);
      box.removeAttribute('data-settled');
    };
  }, [isDrawn, element]);

  return (
    <div
      ref={element}
      className="message-box"
      data-drawn={isDrawn || undefined}
      data-awaited={(!isDrawn && awaited) || undefined}
      aria-hidden={isDrawn ? undefined : true}
      style={isDrawn ? undefined : { height: expectedBoxHeight(box) }}
    >
      {isDrawn && <MessageRows box={box} arrivingKey={arrivingKey} settings={settings} />}
      {!isDrawn && awaited && <BubblesToCome />}
    </div>
  );
});

/** Whatever somebody sends, it takes none of the other messages from the screen. */
function unshownRow(error: Error) {
  // It is not the message that has failed: the screen around it says so, and can be loaded again.
  if (lacksCode(error)) throw error;
  return <p className="day-mark">{translate('This message cannot be shown')}</p>;
}

function MessageRows({ box, arrivingKey, settings }: Omit<MessageBoxProps, 'eager' | 'awaited'>) {
  useLanguage();
  const rows = useMemo(() => findRuns(box), [box]);
  const { privateReactions, firstUnreadId, gaps, scroll, onBoxShown: _, ...shared } = settings;
  let day = '';
  return rows.map(({ message, startsDay, startsRun, endsRun }) => {
    const key = rowKey(message);
    if (startsDay || day === '') day = formatDayLabel(message.createdAt);
    const isFirstUnread = firstUnreadId > 0 && message.id === firstUnreadId;
    return (
      <Fragment key={key}>
        {gaps.has(message.id) && <MissingMessages before={message} scroll={scroll} />}
        {startsDay && <p className="day-mark">{day}</p>}
        {isFirstUnread && (
          // biome-ignore lint/a11y/useSemanticElements: a rule cannot hold its words
          <div role="separator" aria-label={translate('Unread messages')} className="unread-line">
            {translate('Unread messages')}
          </div>
        )}
        <div data-mid={message.id > 0 ? message.id : undefined} data-day={day}>
          <ErrorBoundary fallback={unshownRow} subject={message}>
            <MessageListRow
              {...shared}
              message={message}
              isOwn={message.senderId === shared.myId}
              privateReactions={privateReactions[message.id]}
              showName={startsRun || startsDay || isFirstUnread}
              showAvatar={endsRun}
              animateEntrance={key === arrivingKey}
            />
          </ErrorBoundary>
        </div>
      </Fragment>
    );
  });
}
