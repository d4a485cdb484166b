import { type RefObject, useEffect, useState } from 'react';
import type { ReminderIntent } from '@/tools/reminders/parser/parseReminderIntent';
import { detectMessageAction, knownMessageAction } from './detectMessageAction';

/** Whoever scrolls past does not read: only a message that rests on the screen for so long is asked about. */
const REST = 1000;

export interface NoticedMessage {
  dialogId: number;
  /** 0 or less until the server has it. */
  messageId: number;
  /** The message itself, and what it says without marks. */
  text: string;
  words: string;
  createdAt: string;
}

/** What AI finds in a message, asked once the message rests on the screen. It leaves with its question. */
export function useAskedAction(
  { dialogId, words, createdAt }: NoticedMessage,
  place: RefObject<HTMLElement | null>,
  asks: boolean,
): ReminderIntent | null {
  const options = { dialogId, createdAt, e2eeConsent: true };
  const key = `${createdAt}:${words}`;
  const [found, setFound] = useState<{ key: string; intent: ReminderIntent | null } | null>(null);
  const known = found?.key === key ? found.intent : knownMessageAction(words, options);
  const isOpen = asks && known === undefined && words.trim() !== '';

  useEffect(() => {
    const { current: element } = place;
    if (!isOpen || element === null) return;
    let rest: ReturnType<typeof setTimeout> | undefined;
    let question: AbortController | undefined;
    const leave = () => {
      clearTimeout(rest);
      question?.abort();
    };
    async function ask() {
      question = new AbortController();
      const { signal } = question;
      const wanted = { dialogId, createdAt, e2eeConsent: true, signal };
      const intent = await detectMessageAction(words, wanted);
      if (!signal.aborted) setFound({ key: `${createdAt}:${words}`, intent });
    }
    const observer = new IntersectionObserver((entries) => {
      leave();
      if (entries.at(-1)?.isIntersecting) rest = setTimeout(() => void ask(), REST);
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      leave();
    };
  }, [isOpen, dialogId, createdAt, words, place]);
  return asks ? (known ?? null) : null;
}
