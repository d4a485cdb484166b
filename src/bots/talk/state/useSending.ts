import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { isApiError } from '@/api/errors';
import { botsApi } from '@/bots/botsApi';
import { useIsOpen } from '@/bots/useIsOpen';
import type { BotProfile } from '@/contract/bots';
import { botErrorText } from '@/messaging/bots/botTexts';
import { useKeptWords } from '@/messaging/drafts/keptWords';
import { type BotTalk, isAccepted, type OutgoingMessage } from './botTalk';

interface SendingOptions {
  handle: string;
  bot: BotProfile | undefined;
  talk: BotTalk | undefined;
  /** Whether the bot takes no message at the moment. */
  isBlocked: boolean;
  setBanner: (text: string) => void;
  /** Reads the newest page; gives whether that worked. */
  reloadTalk: () => Promise<boolean>;
  reloadBot: () => Promise<void>;
  reloadInbox: () => void;
  /** Shows what the bot may do, to be agreed to. */
  openReview: () => void;
}

/** The field for writing, and the one message that is on its way. */
export function useSending(options: SendingOptions) {
  const { handle, bot, talk, isBlocked, setBanner, reloadTalk } = options;
  const [draft, setDraft] = useKeptWords(`bot ${handle}`);
  const [isSending, setSending] = useState(false);
  const [shown, setShown] = useState<OutgoingMessage | null>(null);
  const [held, setHeld] = useState<OutgoingMessage | null>(null);
  const [agreedVersion, setAgreedVersion] = useState<number | null>(null);
  /** What is under way. The page hears of a new state a little later, and fingers may be quicker. */
  const work = useRef<object | null>(null);
  const unaccepted = useRef<OutgoingMessage | null>(null);
  const isOpen = useIsOpen();

  /** One thing at a time is sent; the screen may be left meanwhile. */
  async function run(
    what: object,
    action: () => Promise<void>,
    onFailure: (error: unknown) => Promise<void> | void,
  ) {
    if (work.current !== null) return;
    work.current = what;
    setSending(true);
    setBanner('');
    try {
      await action();
    } catch (error) {
      if (isOpen.current && work.current === what) {
        setBanner(botErrorText(error));
        await onFailure(error);
      }
    } finally {
      finish(what);
    }
  }

  function finish(what: object) {
    if (work.current !== what) return;
    work.current = null;
    setSending(false);
  }

  function settle(message: OutgoingMessage) {
    if (unaccepted.current !== message) return;
    unaccepted.current = null;
    setHeld(null);
    if (message.isTyped) setDraft((text) => (text === message.text ? '' : text));
  }

  // The message may arrive while its answer is lost. Then nothing has failed, and the same words are a new message.
  const takePage = useEffectEvent((talk: BotTalk | undefined) => {
    const message = unaccepted.current;
    if (talk && message && isAccepted(message, talk.messages)) {
      settle(message);
      finish(message);
      setBanner('');
    }
    if (work.current === null) setShown(null);
    // Cleared on another device: what was agreed to before is forgotten there, too.
    if (talk?.messages.length === 0 && talk.consentVersion === null) setAgreedVersion(null);
  });
  useEffect(() => takePage(talk), [talk]);

  /** Sends a text as it is, once the person has agreed to what the published version may do. */
  async function send(
    text: string,
    isTyped = false,
    agreed = agreedVersion ?? talk?.consentVersion,
  ): Promise<void> {
    if (!bot || !talk || work.current !== null || isBlocked || text.trim() === '') return;
    const message: OutgoingMessage = {
      text,
      operationId: crypto.randomUUID(),
      createdAt: new Date().toISOString(),
      known: talk.messages,
      ...[held, unaccepted.current].find((one) => one?.text === text),
      isTyped,
    };
    if (typeof agreed !== 'number' || agreed !== bot.publishedVersion) {
      setHeld(message);
      options.openReview();
      return;
    }
    setShown(message);
    unaccepted.current = message;
    const { operationId } = message;
    await run(
      message,
      async () => {
        await botsApi.send(handle, { text, consentVersion: agreed, operationId });
        if (!isOpen.current) {
          if (isTyped) setDraft((typed) => (typed === text ? '' : typed));
          return;
        }
        settle(message);
        // Until a page brings it, the row stays.
        if (await reloadTalk()) setShown((row) => (row === message ? null : row));
        options.reloadInbox();
      },
      async (error) => {
        setShown(null);
        void reloadTalk();
        // It may have a new version, which has to be agreed to.
        const reloaded = options.reloadBot();
        // It has one. Whoever presses again before it is known would only be refused again.
        if (isApiError(error) && error.serverCode === 'BOT_CONSENT_REQUIRED') await reloaded;
      },
    );
  }

  function agree() {
    const version = bot?.publishedVersion;
    if (typeof version !== 'number') return;
    setAgreedVersion(version);
    setHeld(null);
    if (held) void send(held.text, held.isTyped, version);
  }

  async function clear(forget: () => Promise<void>) {
    await run(
      {},
      async () => {
        await botsApi.clear(handle);
        if (!isOpen.current) return;
        setAgreedVersion(null);
        unaccepted.current = null;
        await forget();
      },
      () => undefined,
    );
  }

  return {
    draft,
    setDraft,
    isSending,
    /** The message under way, until the conversation holds it. */
    inFlight: shown && talk && !isAccepted(shown, talk.messages) ? shown : null,
    isHolding: held !== null,
    dropHeld: () => setHeld(null),
    send,
    agree,
    clear,
  };
}
