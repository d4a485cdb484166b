/*
 * Checks how pages from the server are joined into one conversation and how a sent message is
 * recognised in it. The helpers build numbered messages, so that a conversation can be compared as
 * a plain range of numbers. Several checks use `toBe`, because keeping the same objects is part of
 * what is promised.
 */
import { expect, test } from 'vitest';
import type { BotConversationPage, BotMessage } from '@/contract/bots';
import { type BotTalk, isAccepted, takeNewestPage, takeOlderPage } from './botTalk';

/**
 * Minutes past 59 run on into the next hour, so a higher number is a later time, as text too.
 */
const timeOf = (n: number) => new Date(Date.UTC(2026, 0, 1, 0, n)).toISOString();

/**
 * Even numbers are the person's, odd ones the bot's. Each call makes new objects, so identity
 * later proves reuse.
 */
function message(n: number, text = `Message ${n}`): BotMessage {
  const role = n % 2 === 0 ? 'user' : 'bot';
  return { id: `m${n}`, role, text, createdAt: timeOf(n), buttons: [{ label: 'A', value: 'a' }] };
}

/** The messages from `first` to `last`, as they come from the server. */
function page(first: number, last: number, rest: Partial<BotConversationPage> = {}) {
  const messages = Array.from({ length: last - first + 1 }, (_, place) => message(first + place));
  // `rest` comes last and can override `hasMore`, as when a cleared conversation starts at 101.
  const answer = { messages, hasMore: first > 1, nextBefore: `m${first}`, ...rest };
  return { consentVersion: 1, activeRun: null, ...answer } satisfies BotConversationPage;
}

const numbersOf = ({ messages }: BotTalk) => messages.map(({ id }) => Number(id.slice(1)));
const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, place) => first + place);

test('a page that slides on keeps every message that it knows, and one without news changes nothing', () => {
  const first = takeNewestPage(undefined, page(11, 70));
  expect(first.before).toBe('m11');
  const second = takeNewestPage(first, page(12, 71));
  expect(numbersOf(second)).toEqual(range(11, 71));
  // Not m12, where the new page begins: m11 is already held, so older ones are still to be asked
  // for before it.
  expect(second.before).toBe('m11');
  expect(second.messages.slice(0, 60).every((one, place) => one === first.messages[place])).toBe(
    true,
  );
  expect(takeNewestPage(second, page(12, 71))).toBe(second);
  // A new consent version makes a new talk, but the list in it stays the same array.
  expect(takeNewestPage(second, page(12, 71, { consentVersion: 2 })).messages).toBe(
    second.messages,
  );
});

test('after a gap the conversation begins anew, and nothing in it is missing for ever', () => {
  const before = takeNewestPage(undefined, page(41, 100));
  // 101 to 140 are in neither page. With no id in common, the old list is dropped.
  const after = takeNewestPage(before, page(141, 200));
  expect(numbersOf(after)).toEqual(range(141, 200));
  // What was on its way belongs to the list of before.
  expect(takeOlderPage(after, 'm41', page(1, 40))).toBe(after);
  const older = takeOlderPage(after, 'm141', page(81, 140));
  expect(numbersOf(older)).toEqual(range(81, 200));
  expect(older.before).toBe('m81');
  expect(takeOlderPage(older, 'm81', page(1, 80)).before).toBeNull();
});

test('what another device has cleared goes here, too', () => {
  const talk = takeNewestPage(undefined, page(41, 100));
  // `hasMore: false` means that this page is the whole conversation.
  const cleared = takeNewestPage(talk, page(101, 102, { hasMore: false }));
  expect(numbersOf(cleared)).toEqual([101, 102]);
  expect(cleared.before).toBeNull();
  const empty = { messages: [], hasMore: false, consentVersion: null, activeRun: null };
  expect(takeNewestPage(talk, empty).messages).toEqual([]);
});

test('a message has arrived once a new one with its words stands after what was there', () => {
  const known = [message(10, 'yes'), message(11)];
  const sent = { text: 'yes', known };
  expect(isAccepted(sent, known)).toBe(false);
  // An older page brings the same words from last year.
  expect(isAccepted(sent, [message(2, 'yes'), ...known])).toBe(false);
  // 13 is odd, so these are the bot's words and do not count.
  expect(isAccepted(sent, [...known, message(13, 'yes')])).toBe(false);
  expect(isAccepted(sent, [...known, message(12, 'yes')])).toBe(true);
  // With nothing known there is no earliest time and no id to leave out, so message 10 counts.
  expect(isAccepted({ text: 'yes', known: [] }, known)).toBe(true);
});
