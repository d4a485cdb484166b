/*
 * Checks when typing marks run out and when a known time of last presence is replaced, with a
 * faked clock that is moved by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { usePresenceStore } from './presenceStore';

afterEach(() => vi.useRealTimers());

test('somebody types for six seconds after the last sign of it', () => {
  vi.useFakeTimers({ now: 1000, toFake: ['Date'] });
  const { setTyping, pruneTyping } = usePresenceStore.getState();
  const typing = () => {
    pruneTyping();
    return usePresenceStore.getState().typing;
  };
  setTyping(7, 1, 'ada', true);
  setTyping(8, 1, 'ada', true);
  vi.setSystemTime(3000);
  setTyping(7, 2, 'bea', true);
  // Saying that typing has stopped removes the mark at once, and only in conversation 8; in 7 the
  // mark of user 1 still runs until 7000.
  setTyping(8, 1, 'ada', false);
  vi.setSystemTime(6999);
  const before = typing();
  expect(Object.keys(before[7] ?? {})).toEqual(['1', '2']);
  // Nobody is told when nothing has changed.
  expect(typing()).toBe(before);
  // A mark is over at the very millisecond it expires. This pruning also drops conversation 8,
  // which had been left without marks.
  vi.setSystemTime(7000);
  expect(typing()).toEqual({ 7: { 2: { username: 'bea', expires: 9000 } } });
  vi.setSystemTime(9000);
  expect(typing()).toEqual({});
});

test('a time of last presence stays until another one, or none, is told', () => {
  const { setPresence } = usePresenceStore.getState();
  const seen = () => usePresenceStore.getState().lastSeen[3];
  setPresence(3, false, 'yesterday');
  setPresence(3, true);
  expect(seen()).toBe('yesterday');
  setPresence(3, false, null);
  expect(seen()).toBeNull();
});
