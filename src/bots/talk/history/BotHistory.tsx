/*
 * Draws a conversation with a bot as one scrolling list: the stored messages split into days, then
 * the message on its way, then what the parent passes as children. The data and the requests for
 * older pages come in through the props, while `useTalkScroll` holds the scroll position. Its
 * `isAtEnd` decides whether the jump button appears and, together with the visibility of the page,
 * which message id is reported to the server as read.
 */
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { botsApi } from '@/bots/botsApi';
import type { BotTalk, OutgoingMessage } from '@/bots/talk/state/botTalk';
import type { BotProfile } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { usePageVisible } from '@/page/usePageVisible';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { ArrowDownIcon } from '@/ui/icons';
import { BotMessageRow } from './BotMessageRow';
import { DayRows, splitDays } from './DayRows';
import { useTalkScroll } from './useTalkScroll';

interface BotHistoryProps {
  handle: string;
  bot: BotProfile;
  talk: BotTalk;
  inFlight: OutgoingMessage | null;
  isSending: boolean;
  /** Whether nothing can be sent to the bot, its answers included. */
  isBlocked: boolean;
  onCommand: (text: string) => void;
  isLoadingEarlier: boolean;
  /**
   * Calls `keepPlace` right before the older messages are put in, because it measures the first
   * row then on the screen and the next change of `messages` uses that measurement up.
   */
  loadEarlier: (keepPlace: () => void) => Promise<void>;
  reloadInbox: () => void;
  /** What stands in the place of an empty conversation. */
  welcome: ReactNode;
  /** What the bot is doing, under its last words. */
  children: ReactNode;
}

/** Tells the server what has been seen, once somebody looks at the newest message. */
function useReadMark(handle: string, newest: string | undefined, onMarked: () => void) {
  const marked = useRef<string>(undefined);
  useEffect(() => {
    // Scrolling up and back turns `newest` from m5 to undefined and to m5 again, which sends
    // nothing more.
    if (newest === undefined || newest === marked.current) return;
    // Noted before the answer comes, so that another run of the effect meanwhile does not send the
    // same id twice.
    marked.current = newest;
    botsApi.markRead(handle, newest).then(onMarked, () => {
      // After a failure the id may be sent again, but only when the effect next runs, since
      // changing a ref starts nothing. If a newer id has been noted meanwhile, it stays.
      if (marked.current === newest) marked.current = undefined;
    });
  }, [handle, newest, onMarked]);
}

/** What a person and a bot have said to each other. */
export function BotHistory(props: BotHistoryProps) {
  const { handle, bot, talk, inFlight, isSending, isBlocked, onCommand } = props;
  const { isLoadingEarlier, loadEarlier, reloadInbox, welcome, children } = props;
  const { messages, before } = talk;
  useLanguage();
  const days = useMemo(() => splitDays(messages), [messages]);
  const { area, flow, isAtEnd, onScroll, aimingHandlers, keepPlace, stick } =
    useTalkScroll(messages);
  // The hook has to stand first: behind `isAtEnd &&` it would be skipped in some renders.
  const isSeen = usePageVisible() && isAtEnd;
  useReadMark(handle, isSeen ? messages.at(-1)?.id : undefined, reloadInbox);
  // `stick` is a new function in each render, so as a dependency it would pull the reader down
  // every time.
  const showNewest = useEffectEvent(stick);
  // Runs once the new row is in the document, so the height scrolled to includes it, even for
  // somebody who had scrolled up. When `inFlight` becomes null, the position is left alone.
  useLayoutEffect(() => {
    if (inFlight) showNewest();
  }, [inFlight]);

  return (
    <div className="message-list">
      <div
        ref={area}
        className="message-scroll"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: keys have to reach what scrolls
        tabIndex={0}
        onScroll={onScroll}
        {...aimingHandlers}
      >
        <div ref={flow} className="message-flow">
          {messages.length === 0 && !inFlight && welcome}
          {before !== null && (
            <Button
              variant="ghost"
              className="bot-earlier"
              loading={isLoadingEarlier}
              onClick={() => void loadEarlier(keepPlace)}
            >
              {translate('Load earlier messages')}
            </Button>
          )}
          <div role="log" aria-label={translate('Bot conversation')} aria-live="polite">
            {days.map((day) => (
              <DayRows
                key={day.midnight}
                day={day}
                bot={bot}
                isBlocked={isBlocked}
                onCommand={onCommand}
              />
            ))}
            {inFlight && (
              <BotMessageRow
                message={{
                  id: inFlight.operationId,
                  role: 'user',
                  text: inFlight.text,
                  createdAt: inFlight.createdAt,
                  buttons: [],
                }}
                bot={bot}
                day={messages.length === 0}
                grouped={false}
                disabled
                sending={isSending}
                onCommand={onCommand}
              />
            )}
          </div>
          {children}
        </div>
      </div>
      {!isAtEnd && messages.length > 0 && (
        <IconButton
          variant="surface"
          size="lg"
          className="jump-button"
          label={translate('Jump to latest messages')}
          // It lies over the list, which does not hear of this wheel.
          onWheel={({ deltaY }) => area.current?.scrollBy({ top: deltaY })}
          onClick={stick}
        >
          <ArrowDownIcon />
        </IconButton>
      )}
    </div>
  );
}
