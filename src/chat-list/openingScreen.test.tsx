/*
 * Checks that the placeholder shown while a conversation opens takes as much room at the top as
 * the real conversation, so nothing jumps when one replaces the other. Each case creates a
 * conversation, adds a pinned message or a live room if asked, and fills the query cache. Both
 * screens are then rendered in turn at three widths, and the lower edges of their bars are
 * compared.
 */
import '@/appearance/styles.css';
import './chatLayout.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { ChatView } from '@/conversation/screen/ChatView';
import { dialogQuery } from '@/messaging/api/queries';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { pinMessage } from '@/messaging/dialogs/pinMessage';
import {
  addTestMessages,
  createTestChannel,
  createTestDialog,
  createTestGroup,
} from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import type { Person } from '@/testing/people';
import { OpeningScreen } from './OpeningScreen';

/**
 * Set in beforeAll, so they have no value yet while the table of cases is built.
 */
let ada: Person;
let bea: Person;
beforeAll(async () => {
  [ada, bea] = await meetPeople();
});
afterAll(part);

/**
 * Written straight into the room store, so no call has to be running for the live room bar.
 */
const room = {
  active: true,
  participantCount: 1,
  participants: [{ userId: 1, identity: 'bea', name: 'Bea', avatarUrl: null }],
  startedAt: 0,
};

/**
 * Functions and not conversations, because ada and bea are not known yet when test.each reads
 * them. Each case calls its own and gets a fresh conversation.
 */
const direct = () => createTestDialog(ada.userId, bea.userId);
const group = () => createTestGroup([ada.userId, bea.userId], 'Hike');
const channel = () => createTestChannel([ada.userId], 'News');

test.each([
  ['a person', direct, {}],
  ['a pinned message', direct, { isPinned: true }],
  ['a group', group, {}],
  ['a live room', group, { isLive: true }],
  ['a live room and a pinned message', group, { isLive: true, isPinned: true }],
  ['a channel', channel, {}],
  ['a pinned message of a channel', channel, { isPinned: true }],
])('the header has its height from the first moment: %s', async (_, create, facts) => {
  // The facts leave out what does not apply, so {} means neither pinned nor live.
  const { isPinned = false, isLive = false }: { isPinned?: boolean; isLive?: boolean } = facts;
  const dialogId = await create();
  if (isPinned) {
    const [messageId = null] = await addTestMessages(dialogId, ada.userId, ['At nine']);
    // The message must exist first, as pinning needs its id.
    await pinMessage(ada.userId, dialogId, messageId);
  }
  if (isLive) useRoomStore.getState().setPresence(dialogId, room);
  // A staleTime of 0 makes this fetch again even if an earlier case has filled the cache, so the
  // list includes the conversation just created.
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  await queryClient.fetchQuery(dialogQuery(dialogId));

  // Gives the distance from the top of the viewport to the element's lower edge, or undefined if
  // nothing matches.
  const heightOf = (selector: string) =>
    document.querySelector(selector)?.getBoundingClientRect().bottom;
  for (const width of [360, 430, 700]) {
    await page.viewport(width, 780);
    const opening = await render(
      <QueryClientProvider client={queryClient}>
        <OpeningScreen dialogId={dialogId} leave={() => undefined} />
      </QueryClientProvider>,
    );
    const expected = heightOf('.opening-bars');
    // Each screen is removed before the next is rendered, so the two never share the page or push
    // each other down.
    await opening.unmount();
    const conversation = await render(
      <QueryClientProvider client={queryClient}>
        <MemoryRouter initialEntries={[`/chat/${dialogId}`]}>
          <Routes>
            <Route path="/chat/:dialogId" element={<ChatView />} />
          </Routes>
        </MemoryRouter>
      </QueryClientProvider>,
    );
    // Bars that are missing or collapsed fail here, before they could count as a match.
    expect(expected).toBeGreaterThan(50);
    // With 0 digits the two may differ by less than half a pixel: 96 and 96.4 pass, 96 and 96.6 do
    // not.
    expect(heightOf('.conversation-bars'), `${width} px`).toBeCloseTo(expected ?? 0, 0);
    await conversation.unmount();
  }
});
