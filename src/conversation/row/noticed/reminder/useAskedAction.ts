import { type RefObject, useEffect, useState } from 'react';
import type { ReminderIntent } from '@/tools/reminders/parser/parseReminderIntent';
import { detectMessageAction, knownMessageAction } from './detectMessageAction';

/** Whoever scrolls past does not read: only a message that rests on the screen for so long is asked about. */
const REST = 1000;

export interface NoticedMessage {
  dialogId: number;
  /** 0 or less until the server has it. */
  messageId: number;
  text: string;
  createdAt: string;
}

/** What AI finds in a message, asked once the message rests on the screen. It leaves with its question. */
export function useAskedAction(
  { dialogId, text, createdAt }: NoticedMessage,
  place: RefObject<HTMLElement | null>,
  asks: boolean,
): ReminderIntent | null {
  const options = { dialogId, createdAt, e2eeConsent: true };
  const key = `${createdAt}:${text}`;
  const [found, setFound] = useState<{ key: string; intent: ReminderIntent | null } | null>(null);
  const known = found?.key === key ? found.intent : knownMessageAction(text, options);
  const isOpen = asks && known === undefined && text.trim() !== '';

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
      const intent = await detectMessageAction(text, wanted);
      if (!signal.aborted) setFound({ key: `${createdAt}:${text}`, intent });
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
  }, [isOpen, dialogId, createdAt, text, place]);
  return asks ? (known ?? null) : null;
}
