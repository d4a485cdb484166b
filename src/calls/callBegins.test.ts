/*
 * Takes a call and then a room through their statuses and counts the page event: steps between
 * statuses of the same call add nothing, so one call and one room make two.
 */
import './liveFeature';
import { afterEach, expect, test, vi } from 'vitest';
import { onPageEvent } from '@/lib/pageEvents';
import { useCallStore } from './callStore';
import { useRoomStore } from './rooms/roomStore';

/**
 * Does nothing at first, so that the cleanup can run even if no listener was added.
 */
let stop = () => {};
afterEach(() => {
  stop();
  useCallStore.getState().reset();
  useRoomStore.getState().reset();
});

test('the page hears once of each call and room that begins', () => {
  const begun = vi.fn();
  stop = onPageEvent('osmire:call-begins', begun);
  for (const status of ['incoming', 'connecting', 'active'] as const) {
    useCallStore.getState().patch({ status });
  }
  expect(begun).toHaveBeenCalledTimes(1);
  useCallStore.getState().reset();
  for (const status of ['lobby', 'connecting', 'connected'] as const) {
    useRoomStore.getState().patch({ status });
  }
  expect(begun).toHaveBeenCalledTimes(2);
});
