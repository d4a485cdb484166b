/*
 * Cuts a finished text into small token events and plays them with pauses, closing with a `done`
 * event.
 */
import type { AdvisorStreamEvent } from '../../../src/contract/ai.ts';
import { eventLine, playScript, sendStream } from '../../eventStream.ts';
import type { Call } from '../../http.ts';

const WORDS_AT_ONCE = 4;
const PAUSE = 15;

/** Sends an answer bit by bit, as it would come from a model. */
export function streamAnswer(call: Call, text: string): Response {
  // Each piece keeps the whitespace before its word, so joined tokens give back the text without
  // any trailing whitespace. Nine words make tokens of 4, 4 and 1; an empty text sends just
  // `done`.
  const words = text.match(/\s*\S+/g) ?? [];
  const events: AdvisorStreamEvent[] = [];
  for (let start = 0; start < words.length; start += WORDS_AT_ONCE) {
    events.push({ token: words.slice(start, start + WORDS_AT_ONCE).join('') });
  }
  events.push({ done: true });
  return sendStream(call, playScript({ chunks: events.map(eventLine), pause: PAUSE }));
}
