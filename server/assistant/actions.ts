/*
 * Finds the first sentence of a message that asks for something and turns it into a title with a
 * due time, if one is named. The confidence it gives depends on how exact that time is.
 */
import type { ActionAnalysis } from '../../src/contract/ai.ts';
import {
  englishActions,
  persianActions,
} from '../../src/conversation/row/noticed/board/actionVerbs.ts';
import { findMoment } from './language/moments.ts';
import { asksForSomething, isOver } from './language/signs.ts';
import { sentencesOf, shorten } from './language/text.ts';

/** "Oh please" and "please, no" ask for nothing. */
const idlePlease = new RegExp(
  String.raw`\bplease\b(?!\s+(?:${englishActions})\b)|لطفاً?(?![^.!?؟\n]{0,100}(?:${persianActions}))`,
  'giu',
);
/**
 * "Please" counts only with a known action verb: directly after it in English, within the next 100
 * characters of the sentence in Persian, where the verb comes late.
 */
const asksForAction = (sentence: string) => asksForSomething(sentence.replace(idlePlease, ''));

/** The sentence of a message that asks for something, and when it is due. */
export function analyzeAction(text: string, now: number, timezone: string): ActionAnalysis {
  // Judged on the whole message, before any sentence is picked.
  if (isOver(text)) return { hasAction: false };
  const sentence = sentencesOf(text).find(asksForAction);
  if (sentence === undefined) return { hasAction: false };
  // "Please send the file" becomes "send the file".
  const title = shorten(sentence.replace(/^(please|لطفاً?)[\s،,]+/iu, ''), 200);
  // The time may stand in another sentence, so the whole text is the second choice.
  const moment = findMoment(sentence, now, timezone) ?? findMoment(text, now, timezone);
  if (moment === null) {
    return { hasAction: true, title, confidence: 0.75, needsTimeConfirmation: true };
  }
  // A named hour gives 0.9. A day alone gives 0.8 and, like no time at all with 0.75, asks for
  // confirmation.
  return {
    hasAction: true,
    title,
    dueAt: moment.dueAt,
    confidence: moment.hasTime ? 0.9 : 0.8,
    needsTimeConfirmation: !moment.hasTime,
  };
}
