import './botRow.css';
import { memo, useMemo } from 'react';
import type { BotMessage, BotProfile, BotSource } from '@/contract/bots';
import { formatClockTime, formatLongDayLabel } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { textDirection } from '@/lib/texts';
import { BotAvatar } from '@/messaging/bots/BotAvatar';
import { cleanBotReply } from '@/messaging/bots/cleanBotReply';
import { MarkdownReader } from '@/tools/markdown/MarkdownReader';
import { classNames } from '@/ui/classNames';
import { Spinner } from '@/ui/controls/Spinner';
import { GlobeIcon, SentIcon } from '@/ui/icons';

interface BotMessageRowProps {
  /** One that is still on its way has its `operationId` as id. */
  message: BotMessage;
  bot: BotProfile | undefined;
  /** Whether the day stands before it. */
  day: boolean;
  /** Whether it goes on with what the one before it says. */
  grouped: boolean;
  /** Whether its answers cannot be chosen at the moment. */
  disabled: boolean;
  onCommand: (value: string) => void;
  sending?: boolean;
  /** What the person had written last, for the words of the bot. */
  request?: string;
}

/** The name of the site behind a source; null for a link that nobody should follow. */
function sourceHost(link: string): string | null {
  if (!URL.canParse(link)) return null;
  const { protocol, username, password, hostname } = new URL(link);
  return protocol === 'https:' && username === '' && password === '' ? hostname : null;
}

function Sources({ sources }: { sources: readonly BotSource[] }) {
  const shown = sources.flatMap((source) => {
    const host = sourceHost(source.url);
    return host === null ? [] : { ...source, host };
  });
  if (shown.length === 0) return null;
  return (
    <div className="bot-sources">
      <b>{translate('Sources')}</b>
      <div>
        {shown.map(({ url, title, snippet, host }, place) => (
          <a
            // biome-ignore lint/suspicious/noArrayIndexKey: two sources may be one page
            key={place}
            href={url}
            dir={textDirection(title)}
            target="_blank"
            rel="noopener noreferrer"
          >
            <small dir="ltr">
              <GlobeIcon size={13} />
              {host}
            </small>
            <b>{title}</b>
            {snippet && <span dir="auto">{snippet}</span>}
          </a>
        ))}
      </div>
    </div>
  );
}

type BubbleProps = Pick<BotMessageRowProps, 'message' | 'request' | 'sending'>;

/** The words, apart from the answers below: those change whenever the bot begins or ends its work. */
const Bubble = memo(function Bubble({ message, request, sending }: BubbleProps) {
  useLanguage();
  const { role, text, createdAt, sources } = message;
  const isOwn = role === 'user';
  const words = useMemo(
    () => (isOwn ? text : cleanBotReply(text, request)),
    [isOwn, text, request],
  );
  const time = (
    <span className="bubble-meta">
      <time dateTime={createdAt} dir="ltr">
        {formatClockTime(createdAt)}
      </time>
      {isOwn &&
        (sending ? (
          <Spinner size={12} label={translate('Sending…')} />
        ) : (
          <SentIcon size={14} role="img" aria-label={translate('Sent')} />
        ))}
    </span>
  );
  const hasSources = !isOwn && sources !== undefined && sources.length > 0;
  const endsWithText = words !== '' && !hasSources;
  return (
    <div className={classNames('bubble', isOwn ? 'bubble-out' : 'bubble-in')}>
      <MarkdownReader
        isBubble
        allowRemoteImages={false}
        content={words}
        end={endsWithText ? time : undefined}
      />
      {hasSources && <Sources sources={sources} />}
      {!endsWithText && time}
    </div>
  );
});

const Face = memo(function Face({ bot }: { bot: BotProfile }) {
  return (
    <span aria-hidden="true" className="bot-post-face">
      <BotAvatar bot={bot} size={32} badge={false} />
    </span>
  );
});

/** A message of a conversation with a bot, with the answers that can be chosen. */
export const BotMessageRow = memo(function BotMessageRow(props: BotMessageRowProps) {
  useLanguage();
  const { message, bot, day, disabled, onCommand, sending = false, request = '' } = props;
  const { role, buttons, createdAt } = message;
  const isOwn = role === 'user';
  const isGrouped = props.grouped && !day;
  return (
    <div data-bot-row>
      {day && <p className="day-mark">{formatLongDayLabel(createdAt)}</p>}
      <article
        aria-label={isOwn ? translate('You') : (bot?.name ?? translate('Bot'))}
        className={classNames(
          isOwn ? 'bot-post-own' : 'bot-post',
          isGrouped && 'bot-post-continues',
        )}
      >
        {!isOwn && bot && !isGrouped && <Face bot={bot} />}
        <Bubble message={message} request={isOwn ? '' : request} sending={sending} />
        {buttons.length > 0 && (
          <div className="bot-answers">
            {buttons.map(({ label, value }, place) => (
              <button
                // biome-ignore lint/suspicious/noArrayIndexKey: two buttons may say the same
                key={place}
                type="button"
                dir="auto"
                disabled={disabled}
                onClick={() => onCommand(value)}
              >
                {label}
              </button>
            ))}
          </div>
        )}
      </article>
    </div>
  );
});
