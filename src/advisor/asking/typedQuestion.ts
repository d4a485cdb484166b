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

/** Whoever goes elsewhere while its answer arrives finds the question in the field when they come back to the chat. */
export function keepSentQuestion(chatId: string, question: string): void {
  keepWords(sentIn(chatId), question);
}

/** It is answered, or its person has stopped it. */
export const dropSentQuestion = (chatId: string) => keepWords(sentIn(chatId), '');

export async function returnSentQuestion(chatId: string): Promise<void> {
  await Promise.all([findKeptWords(FIELD), findKeptWords(sentIn(chatId))]);
  const question = keptWords(sentIn(chatId));
  if (question === '' || keptWords(FIELD) !== '' || useAskState.getState().isBusy) return;
  dropSentQuestion(chatId);
  typeQuestion(question);
}

/** Leaves what somebody has typed since. */
export function giveBackQuestion(question: string): void {
  if (keptWords(FIELD) === '') typeQuestion(question);
}
