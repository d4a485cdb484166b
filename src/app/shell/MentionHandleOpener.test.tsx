/*
 * Presses handles through `openMention` and reads off where the router went and which toasts
 * appeared. `Address` copies the path of the `MemoryRouter` into a variable that the tests poll.
 * The people and channels are real accounts on the test server, so each helper that acts as
 * somebody else has to switch back to the signed-in user. The last table checks only which texts
 * are accepted as handles.
 */
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { toCurrentUser } from '@/contract/users';
import { onPageEvent } from '@/lib/pageEvents';
import { createChannel, updateGroupSettings } from '@/messaging/api/groups';
import { openMention } from '@/messaging/dialogs/openMention';
import { useAuthStore } from '@/session/authStore';
import { holdRequests, requestLog, whenQuiet } from '@/testing/network';
import { registerTestAccount, testPassword } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { useToastStore } from '@/ui/overlays/toast';
import { MentionHandleOpener } from './MentionHandleOpener';

/**
 * Written by `Address` on each render and `beforeEach`, and shared by all tests here.
 */
let address = '';
let ownHandle = '';
const toasts = () =>
  useToastStore.getState().toasts.map(({ title, description }) => `${title} ${description}`);

function Address() {
  address = useLocation().pathname;
  return null;
}

const show = () =>
  render(
    <MemoryRouter initialEntries={['/chat']}>
      <Address />
      <MentionHandleOpener />
      <ToastStack />
    </MemoryRouter>,
  );

beforeEach(async () => {
  const user = toCurrentUser(await registerTestAccount());
  ownHandle = user.username;
  useAuthStore.getState().setAuthenticated(user);
  await show();
});

// Toasts and faults set on the server outlast the rendered page, so both are cleared by hand.
afterEach(async () => {
  useToastStore.getState().clear();
  await controlServer({ clear: true });
});

const me = () => useAuthStore.getState().user?.id;

async function addPerson(username: string) {
  await controlServer({ account: { username, password: testPassword } });
  // Without this, the requests that follow could go out as the person just added.
  await controlServer({ actAs: me() });
}

/** A public channel of somebody else. */
async function addChannel(username: string, joinPolicy: 'open' | 'approval') {
  // The channel is created by an owner of its own, `of_` plus its name, since the signed-in user
  // must still have to join it.
  await controlServer({ account: { username: `of_${username}`, password: testPassword } });
  const { id } = await createChannel({ title: 'News', username, isPublic: true });
  await updateGroupSettings(id, { joinPolicy });
  await controlServer({ actAs: me() });
  return id;
}

test('a handle that is pressed while the page still starts is followed as soon as that is possible', async () => {
  // Removes what `beforeEach` has rendered, so that nobody listens when the handle is pressed and
  // it has to wait.
  await cleanup();
  openMention(ownHandle);
  await show();
  await expect.poll(() => address).toBe('/settings/profile');
  // Once.
  await cleanup();
  // A second start finds no waiting handle, because the first has taken it. The pause below leaves
  // time for a wrong move to show.
  await show();
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(address).toBe('/chat');
});

test('who has gone elsewhere before a handle is found stays there', async () => {
  await addPerson('dana');
  const start = location.href;
  const answer = holdRequests('/api/chat/dialogs/with');
  openMention('@dana');
  // Only once the request is on its way has the opener noted the path it started from.
  await expect.poll(() => requestLog.at(-1)).toContain('/api/chat/dialogs/with');
  // Changes the path of the window, which the opener compares, but not that of the `MemoryRouter`.
  // So `address` stays `/chat` unless the opener itself navigates.
  history.pushState(history.state, '', '/chat/7');
  answer();
  await whenQuiet();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(address).toBe('/chat');
  history.replaceState(history.state, '', start);
});

test('a handle leads to its person, its channel or the own profile; only the latest counts', async () => {
  await addPerson('dana');
  await addPerson('emil');
  openMention('@dana');
  openMention(' @emil ');
  await expect.poll(() => address).toMatch(/^\/chat\/\d+$/);
  // Kept to show further down that the same person leads to the same conversation again.
  const emil = address;
  openMention(`@${ownHandle}`);
  await expect.poll(() => address).toBe('/settings/profile');
  const channel = await addChannel('news_open', 'open');
  openMention('news_open');
  await expect.poll(() => address).toBe(`/chat/${channel}`);
  openMention('emil');
  await expect.poll(() => address).toBe(emil);
  expect(toasts()).toEqual([]);
});

test('people hear what becomes of a request, and why a handle leads nowhere', async () => {
  await addChannel('news_closed', 'approval');
  openMention('news_closed');
  await expect
    .poll(toasts)
    .toEqual(['Request sent An administrator of @news_closed will review it.']);
  openMention('nobody_here');
  await expect.poll(() => toasts().at(-1)).toContain('Could not open @nobody_here');

  await addPerson('faye');
  const path = '/api/chat/dialogs/with/';
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 500 } });
  openMention('faye');
  await expect.poll(() => toasts().at(-1)).toContain('Could not open the chat');
  expect(address).toBe('/chat');
});

// `null` means that no event is sent at all: one letter is too short, 33 are too many, and hyphens
// and umlauts are refused. The leading `@` is dropped from an accepted handle.
test.each([
  ['@ab', 'ab'],
  ['a', null],
  ['with-hyphen', null],
  ['ümlaut', null],
  ['a'.repeat(33), null],
])('%s asks for %s', (text, expected) => {
  let asked: string | null = null;
  const stop = onPageEvent('osmire:open-mention', ({ handle }) => {
    asked = handle;
  });
  openMention(text);
  stop();
  expect(asked).toBe(expected);
});
