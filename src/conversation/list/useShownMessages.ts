import { useEffect, useMemo, useState } from 'react';
import { create } from 'zustand';
import type { ChatMessage } from '@/contract/messages';
import { onPageEvent } from '@/lib/pageEvents';
import { runDecryptJob } from '@/messaging/decrypt/decryptQueue';
import {
  isDirectProtocolMessage,
  isMessageEpochCurrent,
  noteKeysInUse,
} from '@/messaging/decrypt/messageKeys';
import { decryptMessageText, knownResult } from '@/messaging/decrypt/messageText';
import { hydrateDialogPlaintext, rememberPlaintext } from '@/messaging/decrypt/plaintextCache';
import { currentSession } from '@/session/session';

/** How long a message may stay away until it is known to be one, in milliseconds. */
const PATIENCE = 400;
/** As many as are on the screen come first. */
const FIRST_BATCH = 40;
const BATCH = 200;

/**
 * Whether a message shows something, by id. Encrypted reactions are messages to the server, and look like any other
 * until they are opened.
 */
const shows = new Map<number, boolean>();
const beingOpened = new Set<number>();

/** Rises with every change of `shows`. */
const useChangeCount = create(() => ({ count: 0 }));
const tellChange = () => useChangeCount.setState(({ count }) => ({ count: count + 1 }));

onPageEvent('osmire:e2ee-epoch-changed', () => {
  shows.clear();
  beingOpened.clear();
  tellChange();
});

const mayBeEvent = (message: ChatMessage) =>
  message.id > 0 &&
  message.type === 'text' &&
  message.e2eeEncrypted &&
  !message.isDeleted &&
  isDirectProtocolMessage(message);

function noteKnown(message: ChatMessage, me: number): boolean {
  const result = knownResult(message, me);
  if (result !== null) shows.set(message.id, result.state !== 'control');
  return result !== null;
}

/** Opens a message that no row has asked for yet. An event takes effect by being opened. */
async function open(message: ChatMessage, me: number, signal: AbortSignal): Promise<void> {
  const areKeysInUse = noteKeysInUse();
  const { text, state } = await runDecryptJob(() => decryptMessageText(message, me), signal);
  if (!areKeysInUse()) return;
  if (state === 'ok' && isMessageEpochCurrent(message, me)) rememberPlaintext(message, text);
  shows.set(message.id, state !== 'control');
}

/** Goes on when the conversation is left: what has begun to arrive takes effect. */
async function openAll(unknown: readonly ChatMessage[], me: number): Promise<void> {
  const signal = currentSession(me)?.ended;
  const waiting = unknown.filter(({ id }) => !beingOpened.has(id));
  if (signal === undefined || waiting.length === 0) return;
  for (const { id } of waiting) beingOpened.add(id);
  const timer = setTimeout(() => {
    // A key that has to be fetched may take long. What they turn out to be is corrected then.
    for (const { id } of waiting) if (!shows.has(id)) shows.set(id, true);
    tellChange();
  }, PATIENCE);
  let size = FIRST_BATCH;
  for (let end = waiting.length; end > 0 && !signal.aborted; ) {
    const start = Math.max(0, end - size);
    const batch = waiting.slice(start, end);
    end = start;
    size = BATCH;
    await hydrateDialogPlaintext(me, batch).catch(() => undefined);
    const sealed = batch.filter((message) => !noteKnown(message, me));
    if (sealed.length < batch.length) tellChange();
    await Promise.allSettled(sealed.reverse().map((message) => open(message, me, signal)));
    if (sealed.length > 0) tellChange();
  }
  clearTimeout(timer);
  for (const { id } of waiting) beingOpened.delete(id);
}

const nothing: readonly ChatMessage[] = [];

interface ShownMessages {
  messages: readonly ChatMessage[];
  /** Some of the conversation may still turn out to be messages to show. */
  isOpening: boolean;
}

/** The messages without the events among them. All that a page has brought take effect, also far from the screen. */
export function useShownMessages(items: readonly ChatMessage[], me: number): ShownMessages {
  const changes = useChangeCount(({ count }) => count);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `changes` tells of other answers
  const { messages, unknown } = useMemo(() => {
    const unknown: ChatMessage[] = [];
    const messages = items.filter((message) => {
      if (!mayBeEvent(message)) return true;
      if (!shows.has(message.id) && !noteKnown(message, me)) unknown.push(message);
      return shows.get(message.id) ?? false;
    });
    return { messages, unknown };
  }, [items, me, changes]);

  useEffect(() => {
    void openAll(unknown, me);
  }, [unknown, me]);
  // The last one, whose text the list of conversations knows, would stand there alone for a moment.
  const [hasBegun, setHasBegun] = useState(false);
  const isBegun = hasBegun || !items.slice(-FIRST_BATCH).some((item) => unknown.includes(item));
  if (isBegun && !hasBegun && items.length > 0) setHasBegun(true);
  return { messages: isBegun ? messages : nothing, isOpening: unknown.length > 0 };
}
