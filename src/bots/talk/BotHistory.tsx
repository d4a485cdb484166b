import { memo, type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { botsApi } from '@/bots/botsApi';
import type { BotMessage, BotProfile } from '@/contract/bots';
import { isDifferentDay } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { usePageVisible } from '@/page/usePageVisible';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { ArrowDownIcon } from '@/ui/icons';
import { BotMessageRow } from './BotMessageRow';
import type { BotTalk, OutgoingMessage } from './botTalk';
import { useTalkScroll } from './useTalkScroll';

const GROUP_MS = 120_000;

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
  loadEarlier: (keepPlace: () => void) => Promise<void>;
  reloadInbox: () => void;
  /** What stands in the place of an empty conversation. */
  welcome: ReactNode;
  /** What the bot is doing, under its last words. */
  children: ReactNode;
}

/** How each message is drawn among the others. */
function arrange(messages: readonly BotMessage[]) {
  let request = '';
  return messages.map((message, place) => {
    const before = messages[place - 1];
    if (message.role === 'user') request = message.text;
    const gap = Date.parse(message.createdAt) - Date.parse(before?.createdAt ?? '');
    return {
      message,
      request,
      day: isDifferentDay(before?.createdAt, message.createdAt),
      grouped: before?.role === message.role && gap < GROUP_MS,
    };
  });
}

/** Tells the server what has been seen, once somebody looks at the newest message. */
function useReadMark(handle: string, newest: string | undefined, onMarked: () => void) {
  const marked = useRef<string>(undefined);
  useEffect(() => {
    if (newest === undefined || newest === marked.current) return;
    marked.current = newest;
    botsApi.markRead(handle, newest).then(onMarked, () => {
      if (marked.current === newest) marked.current = undefined;
    });
  }, [handle, newest, onMarked]);
}

type RowsProps = Pick<BotHistoryProps, 'bot' | 'isBlocked' | 'onCommand'> & {
  messages: readonly BotMessage[];
};

/** Apart from all that changes around them while somebody writes. */
const Rows = memo(function Rows({ messages, bot, isBlocked, onCommand }: RowsProps) {
  return arrange(messages).map(({ message, day, grouped, request }) => (
    <BotMessageRow
      key={message.id}
      message={message}
      bot={bot}
      day={day}
      grouped={grouped}
      // Rows without answers are not drawn again when the bot begins to work.
      disabled={isBlocked && message.buttons.length > 0}
      onCommand={onCommand}
      request={message.role === 'bot' ? request : ''}
    />
  ));
});

/** What a person and a bot have said to each other. */
export function BotHistory(props: BotHistoryProps) {
  const { handle, bot, talk, inFlight, isSending, isBlocked, onCommand } = props;
  const { isLoadingEarlier, loadEarlier, reloadInbox, welcome, children } = props;
  const { messages, before } = talk;
  useLanguage();
  const { area, flow, isAtEnd, onScroll, keepPlace, stick } = useTalkScroll(messages);
  const isSeen = usePageVisible() && isAtEnd;
  useReadMark(handle, isSeen ? messages.at(-1)?.id : undefined, reloadInbox);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it reads only what is current
  useLayoutEffect(() => {
    if (inFlight) stick();
  }, [inFlight]);

  return (
    <div className="message-list">
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: keys have to reach what scrolls */}
      <div ref={area} className="message-scroll" tabIndex={0} onScroll={onScroll}>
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
            <Rows messages={messages} bot={bot} isBlocked={isBlocked} onCommand={onCommand} />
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
          onClick={stick}
        >
          <ArrowDownIcon />
        </IconButton>
      )}
    </div>
  );
}
