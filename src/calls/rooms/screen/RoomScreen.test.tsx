/*
 * Mounts the room screen in a browser page and drives it through the shared room store. Tests put
 * state there, before or after mounting, then check what is drawn and, where a press or key should
 * alter the room, what the store holds afterwards. Drawing follows a store change only later, so
 * it is awaited by polling or with `expect.element`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type RoomFields, type RoomParticipant, useRoomStore } from '@/calls/rooms/roomStore';
import { installBackNavigation, registerBackHandler } from '@/page/backNavigation';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { RoomScreen } from './RoomScreen';

/**
 * Person 1 is the local one. `more` is spread last and wins over the defaults: `person(3, { micOn:
 * false })` differs from a plain third person in the microphone alone.
 */
const person = (place: number, more: Partial<RoomParticipant> = {}): RoomParticipant => ({
  identity: `${place}.device`,
  userId: place,
  name: `Person ${place}`,
  avatarUrl: null,
  role: 'member',
  isLocal: place === 1,
  isSpeaking: false,
  audioLevel: 0,
  micOn: true,
  camOn: false,
  screenOn: false,
  quality: 'good',
  handRaised: false,
  handRaisedAt: null,
  joinedAt: place,
  encrypted: true,
  ...more,
});
const people = (count: number) => Array.from({ length: count }, (_, place) => person(place + 1));
const change = (fields: Partial<RoomFields>) => useRoomStore.getState().patch(fields);

const tiles = page.getByRole('article');
const button = (name: string) => page.getByRole('button', { name, exact: true });

beforeEach(async () => {
  // The phone test changes the viewport, on which tile sizes depend, so it is set anew each time.
  await page.viewport(1280, 850);
  change({ status: 'connected', dialogId: 7, title: 'Hike', participants: people(3) });
});
// The store outlives a test, and what one leaves there would reach the next.
afterEach(() => useRoomStore.getState().reset());

test('a few people are tiles of one size, and whoever is pinned or shares a screen gets the room', async () => {
  await render(<RoomScreen />);
  const widths = () => tiles.elements().map((tile) => Math.round(tile.clientWidth));
  // One distinct width means equal tiles. No tiles would give a set of size 0, so this also waits
  // for the first render.
  await expect.poll(() => new Set(widths()).size).toBe(1);
  change({ participants: [person(1), person(2), person(3, { screenOn: true })] });
  await expect.element(page.getByText('Person 3 · presenting')).toBeVisible();
  expect(Math.max(...widths())).toBeGreaterThan(3 * Math.min(...widths()));
  change({ participants: people(3) });
  await button('Pin to screen').first().click();
  await expect.element(button('Unpin')).toBeInTheDocument();
});

test('a page that no longer exists gives way to the last one', async () => {
  // `page` counts from 0 and the label from 1, so page 1 reads "2 / 2". At 16 tiles a page, 19
  // people leave 3 for it and 17 leave 1. With 16 people that page is gone, and the store must be
  // back at page 0.
  change({ participants: people(19), page: 1 });
  await render(<RoomScreen />);
  await expect.element(page.getByText('2 / 2')).toBeVisible();
  expect(tiles.elements()).toHaveLength(3);
  change({ participants: people(17) });
  await expect.poll(() => tiles.elements().length).toBe(1);
  change({ participants: people(16) });
  await expect.poll(() => tiles.elements().length).toBe(16);
  expect(useRoomStore.getState().page).toBe(0);
});

test('on a phone, whoever turns pages still sees all names of this one', async () => {
  await page.viewport(390, 844);
  change({ participants: people(10) });
  await render(<RoomScreen />);
  await expect.element(button('Next page')).toBeVisible();
  // The lowest tile may touch the top of the button but not reach under it.
  const lowest = Math.max(...tiles.elements().map((tile) => tile.getBoundingClientRect().bottom));
  expect(lowest).toBeLessThanOrEqual(button('Next page').element().getBoundingClientRect().top);
});

test('moderators can silence and remove others, but not themselves', async () => {
  change({ isModerator: true, participants: [person(1), person(2), person(3, { micOn: false })] });
  await render(<RoomScreen />);
  const menus = button('Participant options');
  // Three people but two menus: person 1 is local and gets none.
  await expect.poll(() => menus.elements().length).toBe(2);
  // The last menu is that of person 3, whose microphone is already off: nothing to mute, but
  // removal stays possible.
  await menus.last().click();
  await expect.element(page.getByRole('menuitem', { name: 'Mute for everyone' })).toBeDisabled();
  await expect.element(page.getByRole('menuitem', { name: 'Remove from room' })).toBeEnabled();
});

test('Escape closes a panel, and never reaches the screen below', async () => {
  const uninstall = installBackNavigation();
  const below = vi.fn();
  // Stands for the screen under the room, and must stay uncalled through all four presses of
  // Escape.
  const unregister = registerBackHandler(below);
  await render(<RoomScreen />);
  await button('People').click();
  // The search has to pass over the leading space and the capitals to find "Person 2" alone.
  await userEvent.type(page.getByPlaceholder('Search people'), ' PERSON 2');
  await expect.poll(() => page.getByRole('listitem').elements().length).toBe(1);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByPlaceholder('Search people')).not.toBeInTheDocument();
  // No panel is open now, so this press has nothing to close, and the room must go on.
  await userEvent.keyboard('{Escape}');
  expect(useRoomStore.getState().status).toBe('connected');
  await button('Send a reaction').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('React 👋')).not.toBeInTheDocument();
  useRoomStore.getState().patch({ status: 'lobby' });
  await expect.element(button('Back to chat')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(useRoomStore.getState().status).toBe('idle');
  expect(below).not.toHaveBeenCalled();
  unregister();
  uninstall();
});

test('the small bar leads back, and a room that ends behind it leaves a word', async () => {
  const notices: string[] = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  await render(<RoomScreen />);
  await button('Minimize to chat').click();
  await expect.element(page.getByRole('status', { name: 'Room in progress' })).toBeVisible();
  await button('Return to room').click();
  await expect.element(page.getByRole('dialog', { name: 'Room' })).toBeVisible();
  // Minimized comes first, so the end is told by a notice and not by a screen. The notice goes out
  // before the room closes, so the list is complete once the status is idle.
  change({ minimized: true });
  change({ status: 'ended', error: 'The room was ended.' });
  await expect.poll(() => useRoomStore.getState().status).toBe('idle');
  expect(notices).toEqual(['The room was ended.']);
});

test('the lobby says who is there, and that the server listens while it records', async () => {
  const { setPresence } = useRoomStore.getState();
  const guest = { identity: '2.device', userId: 2, name: 'Bea', avatarUrl: null };
  const presence = { active: true, participantCount: 1, participants: [guest], startedAt: 1 };
  change({ status: 'lobby' });
  await render(<RoomScreen />);
  await expect.element(button('Start room')).toBeEnabled();
  setPresence(7, presence);
  await expect.element(page.getByText('Bea is here')).toBeVisible();
  await expect.element(page.getByText(/cannot watch or listen/)).toBeVisible();
  change({ recording: true });
  await expect.element(page.getByText(/the server receives room media/)).toBeVisible();
  await expect.element(page.getByText(/cannot watch or listen/)).not.toBeInTheDocument();
  // The way in stays visible but disabled. It reads "Join now" and not "Start room" because the
  // presence set above is active.
  change({ e2ee: 'unsupported' });
  await expect.element(button('Join now')).toBeDisabled();
  setPresence(7, { ...presence, active: false });
});
