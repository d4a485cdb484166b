import { findKeptWords, keepWords, keptWords, useKeptWords } from '@/messaging/drafts/keptWords';
import { currentSession } from '@/session/session';
import { useAskState } from './askState';

/** The field for the next question, whatever chat is open. */
const FIELD = 'advisor';
const sentIn = (chatId: string) => `advisor ${chatId}`;

export const useTypedQuestion = () => useKeptWords(FIELD);

export const typeQuestion = (question: string) => keepWords(FIELD, question);

/** From the message field. It stands before what was typed here and not asked. */
export async function bringQuestion(question: string): Promise<void> {
  const session = currentSession();
  await findKeptWords(FIELD);
  if (session?.ended.aborted) return;
  const typed = keptWords(FIELD);
  typeQuestion(typed === '' || typed === question ? question : `${question}\n${typed}`);
}

const lockOf = (chatId: string) => `osmire-advisor:${chatId}`;
/** Until nobody waits any more for the answer to what was asked here. */
let asking: Promise<unknown> = Promise.resolve();

/**
 * Whoever goes elsewhere while its answer arrives finds the question in the field when they come back to the chat. Until
 * it has `ended`, other tabs leave it alone.
 */
export function keepSentQuestion(chatId: string, question: string, ended: AbortSignal): void {
  keepWords(sentIn(chatId), question);
  const untilEnded = () =>
    new Promise<void>((resolve) => {
      if (ended.aborted) resolve();
      else ended.addEventListener('abort', () => resolve());
    });
  asking = navigator.locks.request(lockOf(chatId), untilEnded);
}

/** It is answered, or its person has stopped it. */
export const dropSentQuestion = (chatId: string) => keepWords(sentIn(chatId), '');

export async function returnSentQuestion(chatId: string): Promise<void> {
  await Promise.all([findKeptWords(FIELD), findKeptWords(sentIn(chatId))]);
  if (useAskState.getState().isBusy) return;
  await asking;
  await navigator.locks.request(lockOf(chatId), { ifAvailable: true }, (lock) => {
    const question = keptWords(sentIn(chatId));
    if (lock === null || question === '' || keptWords(FIELD) !== '') return;
    if (useAskState.getState().isBusy) return;
    dropSentQuestion(chatId);
    typeQuestion(question);
  });
}

/** Leaves what somebody has typed since. */
export function giveBackQuestion(question: string): void {
  if (keptWords(FIELD) === '') typeQuestion(question);
}
