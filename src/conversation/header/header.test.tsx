/*
 * Tests the parts of the conversation header in a browser: the order of precedence in the
 * subtitle, the people entry of the menu, and the banner of a live room. The subtitle and menu
 * cases call plain functions with made-up facts. The banner case drives the shared room store step
 * by step and watches the same rendered banner react, so its steps depend on their order. A new
 * account is signed in before each test, and the control server is cleared after each.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useRoomStore } from '@/calls/rooms/roomStore';
import type { DialogDetail } from '@/contract/dialogs';
import type { RoomPresence } from '@/contract/rooms';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { conversationMenu } from './conversationMenu';
import { describeConversation } from './describeConversation';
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
/**
 * The list of people ends at five, so counts from 0 to 5 keep `participants` and
 * `participantCount` in step.
 */
const room = (count: number): RoomPresence => ({
  active: true,
  participantCount: count,
  participants: people.slice(0, count),
  startedAt: 1000,
});

/**
 * Has nothing to say on any level, so each case below adds only the facts it is about; left as it
 * is, it yields 'Group'.
 */
const quiet: SubtitleFacts = {
  typing: undefined,
  room: undefined,
  now: 0,
  person: undefined,
  detail: { type: 'group', participantCount: 0 },
};
/**
 * The room starts at 1000 ms and 65 minutes are added, which the subtitle shows as 1:05:00.
 */
const now = 1000 + 65 * 60_000;

// The first case has both a typist and a live room to prove that typing wins. The third has a room
// that is not active, which must not hide the person's state.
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

test.each([
  ['group', 'member', ['Members']],
  ['channel', 'admin', ['Subscribers']],
  ['channel', 'member', []],
] as const)(
  'the menu of a %s offers a %s its people before its details have come',
  (type, userRole, people) => {
    // `canViewMembers` is left out on purpose of the case, so the menu has to fall back on type
    // and role; the cast allows the incomplete object.
    const detail = {
      dialogId: 7,
      type,
      userRole,
      participantCount: 3,
      participant: null,
    } as DialogDetail;
    const facts = describeConversation(detail, false);
    const context = { facts, detail, isSimple: false, open: () => {}, askToEnd: () => {} };
    // The separator has no label and becomes false, which the filter below drops.
    const labels = conversationMenu(context).map((item) => item !== 'separator' && item.label);
    expect(labels.filter((label) => label === 'Members' || label === 'Subscribers')).toEqual(
      people,
    );
  },
);

test('a live room is offered to everybody who is not inside', async () => {
  await render(<RoomLiveBanner dialogId={7} title="Hike" dialogType="group" />);
  const banner = page.getByRole('button', { name: /Room live/ });
  // No presence has been set for dialog 7 yet, so there must be no banner.
  expect(banner.elements()).toEqual([]);
  const store = useRoomStore.getState();
  store.setPresence(7, room(1));
  await expect.element(banner).toHaveTextContent('Room live · 1 person');
  store.setPresence(7, room(5));
  await expect.element(banner).toHaveTextContent('Room live · 5 people');
  await banner.click();
  await expect.poll(useRoomStore.getState).toMatchObject({ status: 'lobby', title: 'Hike' });
  // Being connected elsewhere does not count as being inside, so the banner has to stay.
  store.patch({ status: 'connected', dialogId: 8 });
  await expect.element(banner).toBeVisible();
  // Only the dialog changes here, which alone must make the banner go.
  store.patch({ dialogId: 7 });
  await expect.element(banner).not.toBeInTheDocument();
});
