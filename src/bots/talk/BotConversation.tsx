import '@/conversation/screen/screen.css';
import '@/conversation/list/messageList.css';
import '@/ui/controls/bubble.css';
import '@/conversation/composer/composer.css';
import './botTalk.css';
import { useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { isApiError } from '@/api/errors';
import { BotDialogs, type BotPanel } from '@/bots/talk/about/BotDialogs';
import { BotWelcome } from '@/bots/talk/about/BotWelcome';
import { BotHistory } from '@/bots/talk/history/BotHistory';
import { useBotTalk } from '@/bots/talk/state/useBotTalk';
import { useSending } from '@/bots/talk/state/useSending';
import type { BotRunStatus } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { botErrorText } from '@/messaging/bots/botTexts';
import { useBackHandler } from '@/page/useBackHandler';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { ErrorIcon, RetryIcon, XIcon } from '@/ui/icons';
import { useLatest } from '@/ui/useLatest';
import { BotComposer } from './BotComposer';
import { BotHeader } from './BotHeader';
import { botTheme } from './botTheme';

/** Below everything that can be open inside the conversation. */
const BACK_PRIORITY = 50;

/**
 * `run` is undefined as long as there is no run to speak of.
 */
interface TalkState {
  isPaused: boolean;
  isBusy: boolean;
  run: BotRunStatus | undefined;
}

/**
 * The first match wins: a pause hides the run, and an awaiting or sleeping run is named even when
 * `isBusy` is true.
 */
function statusText({ isPaused, isBusy, run }: TalkState): string {
  if (isPaused) return translate('Bot paused');
  if (run === 'awaiting') return translate('Waiting for your answer');
  if (run === 'sleeping') return translate('Scheduled to resume');
  return isBusy ? translate('Working…') : translate('Automated assistant');
}

/** What the bot is doing, with the way to stop it. */
function WorkStrip({ state, cancel }: { state: TalkState; cancel: () => void }) {
  const { run, isBusy } = state;
  // A failed run comes before the busy check and offers no cancelling, since there is nothing left
  // to stop.
  if (run === 'failed') {
    return (
      <p role="alert" className="work-strip work-failed">
        <ErrorIcon size={18} />
        {translate('The workflow failed. Start again or contact the bot owner.')}
      </p>
    );
  }
  // An awaiting run keeps the strip even when the bot is not busy, so it can still be cancelled;
  // the spinner is then left out.
  if (!isBusy && run !== 'awaiting') return null;
  // The pause is masked because the strip speaks of the run: with a paused bot and an awaiting
  // run, the header says 'Bot paused' and the strip 'Waiting for your answer'.
  return (
    <div className="work-strip">
      {isBusy && <Spinner size={16} aria-hidden="true" />}
      <span role="status">{statusText({ ...state, isPaused: false })}</span>
      <button type="button" onClick={cancel}>
        {translate('Cancel run')}
      </button>
    </div>
  );
}

/** A conversation with one published bot. */
export function BotConversation({ userId, handle }: { userId: number; handle: string }) {
  useLanguage();
  const navigate = useNavigate();
  // Replacing the history entry keeps the browser's Back from returning to the conversation just
  // left.
  const leave = () => navigate('/chat', { replace: true });
  useBackHandler(true, leave, BACK_PRIORITY);
  const [panel, setPanel] = useState<BotPanel | null>(null);
  const field = useRef<HTMLTextAreaElement>(null);

  // BotChatView keys this component by user and handle, so neither changes while it is mounted and
  // no state passes from one bot to another.
  const server = useBotTalk(userId, handle);
  const { bot, talk, isBusy, error, staleness, banner, setBanner, reloadTalk, reloadBot } = server;
  const run = server.run?.status;
  // Compared with false because `bot` is undefined while loading, which must not count as paused.
  const isPaused = bot?.enabled === false;
  // A bot that takes no messages and has no commands still opens the field while its run awaits an
  // answer; without that last check nobody could reply.
  const onlyUpdates =
    bot !== undefined && !bot.acceptsMessages && bot.commands.length === 0 && run !== 'awaiting';
  const state = { isPaused, isBusy, run };
  // Sending is not part of this, because `useSending` needs the value before it can say whether it
  // is sending; `isBlocked` adds it afterwards.
  const isClosed = isBusy || isPaused || onlyUpdates;
  const sending = useSending({
    handle,
    bot,
    talk,
    isBlocked: isClosed,
    setBanner,
    reloadTalk,
    reloadBot,
    reloadInbox: server.reloadInbox,
    // Sets the panel directly, since `openPanel` would drop what is held if the review were
    // already open.
    openReview: () => setPanel('review'),
  });
  const { draft, isSending, inFlight, isHolding, dropHeld, send, agree, clear } = sending;
  const isBlocked = isClosed || isSending;

  // Takes commands from the history, the welcome and the dialogs. They leave the draft out of it:
  // the command's own text is sent, without the second argument that the composer gives.
  const onCommand = useLatest((text: string) => {
    setPanel(null);
    void send(text);
  });

  // Leaving the review this way, by closing it or by opening another panel, counts as not
  // agreeing, so the held message is dropped.
  function openPanel(next: BotPanel | null) {
    if (panel === 'review') dropHeld();
    setPanel(next);
  }

  // The conversation is read again only when the bot is known; otherwise the bot alone is asked
  // for.
  const retry = () => {
    void reloadBot();
    if (bot) void reloadTalk();
  };

  // Header and way out are there in each state. Below them exactly one of failure, spinner and
  // history appears: an error hides the other two, and without one it depends on whether both
  // `bot` and `talk` are there.
  return (
    <section className="conversation bot-talk" aria-label={bot?.name ?? handle} {...botTheme(bot)}>
      <BotHeader
        handle={handle}
        bot={bot}
        status={statusText(state)}
        isPinned={server.isPinned}
        isArchived={server.isArchived}
        changePreferences={(change) => void server.changePreferences(change)}
        open={openPanel}
        leave={leave}
      />
      {error && (
        <div role="alert" className="bot-failure">
          <ErrorIcon size={32} />
          <p>{botErrorText(error)}</p>
          <Button variant="secondary" leftIcon={<RetryIcon />} onClick={retry}>
            {translate('Retry')}
          </Button>
        </div>
      )}
      {!error && !(bot && talk) && (
        <div className="bot-failure">
          <Spinner size={24} aria-hidden="true" />
          <p role="status">{translate('Opening conversation…')}</p>
        </div>
      )}
      {!error && bot && talk && (
        <BotHistory
          handle={handle}
          bot={bot}
          talk={talk}
          inFlight={inFlight}
          isSending={isSending}
          isBlocked={isBlocked}
          onCommand={onCommand}
          isLoadingEarlier={server.isLoadingEarlier}
          loadEarlier={server.loadEarlier}
          reloadInbox={server.reloadInbox}
          welcome={
            <BotWelcome
              handle={handle}
              bot={bot}
              onlyUpdates={onlyUpdates}
              isBlocked={isBlocked}
              onCommand={onCommand}
              openProfile={() => openPanel('profile')}
              startWriting={() => field.current?.focus()}
            />
          }
        >
          <WorkStrip state={state} cancel={server.cancelRun} />
        </BotHistory>
      )}
      <div className="writing">
        {!error && staleness && (
          <p role="status" className="bot-note">
            {translate('This conversation may be out of date.')}{' '}
            {isApiError(staleness) && !staleness.isRetryable && botErrorText(staleness)}
          </p>
        )}
        {banner && (
          <div role="alert" className="bot-banner">
            <p>{banner}</p>
            <IconButton label={translate('Dismiss')} onClick={() => setBanner('')}>
              <XIcon />
            </IconButton>
          </div>
        )}
        {isPaused && (
          <p className="bot-note">
            {translate('This bot is paused. Your conversation is still here.')}
          </p>
        )}
        {bot && (
          <BotComposer
            field={field}
            text={draft}
            onChange={sending.setDraft}
            onSend={() => void send(draft, true)}
            isReady={talk !== undefined}
            isSending={isSending}
            isBusy={isBusy}
            isPaused={isPaused}
            onlyUpdates={onlyUpdates}
            openCommands={bot.commands.length > 0 ? () => openPanel('commands') : undefined}
          />
        )}
      </div>
      {bot && (
        <BotDialogs
          handle={handle}
          bot={bot}
          panel={panel}
          open={openPanel}
          isSending={isSending}
          isBlocked={isBlocked}
          onCommand={onCommand}
          isHolding={isHolding}
          onAgree={() => {
            // Not through `openPanel`, which would drop the held message just before `agree` needs
            // it.
            setPanel(null);
            agree();
          }}
          onClear={() => {
            // What goes wrong is told below the conversation.
            setPanel(null);
            // The two hooks meet here: `clear` of the sending side is handed `forget` of the
            // server side. Nothing waits for the result, as the dialog is already closed.
            void clear(server.forget);
          }}
        />
      )}
    </section>
  );
}
