import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useRoomStore } from '@/calls/rooms/roomStore';
import type { RoomPresence } from '@/contract/rooms';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { headerSubtitle, type SubtitleFacts } from './headerSubtitle';
import { RoomLiveBanner } from './RoomLiveBanner';

beforeEach(async () => {
  await signInNewAccount();
});
afterEach(() => controlServer({ clear: true }));

const people = ['Ada', 'Bea', 'Cem', 'Dana', 'Eli'].map((name, i) => ({
  identity: name,
  userId: i + 1,
  name,
  avatarUrl: null,
}));
const room = (count: number): RoomPresence => ({
  active: true,
  participantCount: count,
  participants: people.slice(0, count),
  startedAt: 1000,
});

const quiet: SubtitleFacts = {
  typing: undefined,
  room: undefined,
  now: 0,
  person: undefined,
  detail: { type: 'group', participantCount: 0 },
};
const now = 1000 + 65 * 60_000;

test.each<[string, Partial<SubtitleFacts>]>([
  ['sam is typing…', { typing: 'sam', room: room(3) }],
  ['Room live · 1:05:00 · 3 in room', { room: room(3), now }],
  ['online', { person: { isOnline: true, lastSeen: null }, room: { ...room(3), active: false } }],
  ['1 subscriber', { detail: { type: 'channel', participantCount: 1 } }],
  ['1,234 members', { detail: { type: 'group', participantCount: 1234 } }],
  ['Group', {}],
])('under the name stands what matters most: %s', async (expected, facts) => {
  const { container } = await render(headerSubtitle({ ...quiet, ...facts }));
  expect(container).toHaveTextContent(expected);
});

test('a live room is offered to everybody who is not inside', async () => {
  await render(<RoomLiveBanner dialogId={7} title="Hike" dialogType="group" />);
  const banner = page.getByRole('button', { name: /Room live/ });
  expect(banner.elements()).toEqual([]);
  const store = useRoomStore.getState();
  store.setPresence(7, room(1));
  await expect.element(banner).toHaveTextContent('Room live · 1 person');
  store.setPresence(7, room(5));
  await expect.element(banner).toHaveTextContent('Room live · 5 people');
  await banner.click();
  await expect.poll(useRoomStore.getState).toMatchObject({ status: 'lobby', title: 'Hike' });
  store.patch({ status: 'connected', dialogId: 8 });
  await expect.element(banner).toBeVisible();
  store.patch({ dialogId: 7 });
  await expect.element(banner).not.toBeInTheDocument();
});
