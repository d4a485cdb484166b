/*
 * Runs the panel and the card of chat boards in a browser against a test server that can be told
 * to fail. Before each test Bea shares a board with Ada as an editor, and Ada then acts in a new
 * group, so her list holds a board she does not own. The tests press buttons as a person would,
 * then read the result from the mocks, the request log and the API. Query client, online state and
 * server faults outlive a single test and are therefore reset around each one.
 */
import '@/appearance/styles.css';
import { onlineManager, QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { createTestGroup } from '@/testing/conversations';
import { findBarriers } from '@/testing/findBarriers';
import { requestLog } from '@/testing/network';
import { actAs, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { boardsApi } from './boardsApi';
import { ChatBoardCard } from './ChatBoardCard';
import { ChatBoardsPanel } from './ChatBoardsPanel';

const onShare = vi.fn();
const onClose = vi.fn();
let dialogId = 0;

// The order matters: requests are made as whoever acted last, so Bea must create and share before
// Ada takes over. The mocks are reset before `onShare` gets its default answer, since a reset
// would remove it.
beforeEach(async () => {
  const ada = await registerPerson();
  const bea = await registerPerson();
  await actAs(bea);
  const { board } = await boardsApi.create('Of Bea', 'teal', 'simple');
  await boardsApi.member(board.id, ada.username, 'editor');
  await actAs(ada);
  dialogId = await createTestGroup([ada.userId]);
  queryClient.clear();
  vi.resetAllMocks();
  onShare.mockResolvedValue(true);
});
afterEach(async () => {
  // The online state belongs to the module, so a test that ends offline would leave the next one
  // offline too.
  onlineManager.setOnline(true);
  await controlServer({ clear: true });
});

const show = () =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ChatBoardsPanel open onClose={onClose} dialogId={dialogId} onShare={onShare} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Linking a board to a chat is a PUT, so this counts the links made since the log was last
 * emptied.
 */
const links = () => requestLog.filter((line) => line.startsWith('PUT ')).length;

test('own boards alone are offered, and connected once with the chosen access', async () => {
  const { board } = await boardsApi.create('Hike', 'teal', 'simple');
  const old = await boardsApi.create('Last year', 'teal', 'simple');
  await boardsApi.update(old.board.id, old.board.version, { type: 'archiveBoard', archived: true });
  await show();
  await expect.element(button(/Hike/)).toBeVisible();
  await expect.element(button(/Of Bea|Last year/)).not.toBeInTheDocument();
  expect(await findBarriers()).toEqual([]);

  // Drops what the preparation has sent, so that the count at the end covers the panel's requests
  // alone.
  requestLog.length = 0;
  await button('View only').click();
  await button(/Hike/).click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  // Matching an array also compares its length: there is exactly one link, with the access chosen
  // above.
  expect((await boardsApi.inDialog(dialogId)).boards).toMatchObject([{ role: 'viewer' }]);
  await button(/Already in this chat/).click();
  await vi.waitFor(() => expect(onShare).toHaveBeenCalledTimes(2));
  expect(onShare.mock.lastCall?.[0]).toMatchObject({ id: board.id, title: 'Hike' });
  // Shared twice but linked once: at the second press the board is already among the linked ones,
  // so `linkDialog` is left out.
  expect(links()).toBe(1);
});

test('a new board whose card was not sent is there to be shared, and not made twice', async () => {
  // Holds for the first call alone; the next one falls back to the `true` set in `beforeEach`.
  onShare.mockResolvedValueOnce(false);
  await show();
  await button('Create one now').click();
  await page.getByRole('textbox', { name: 'Board name' }).fill('Hike');
  expect(await findBarriers()).toEqual([]);
  // On a screen this low an alert can lie outside the visible part, which the viewport check below
  // would notice.
  await page.viewport(360, 480);
  await button('Create and share').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('the message was not sent');
  await expect.element(page.getByRole('alert')).toBeInViewport();
  expect(onClose).not.toHaveBeenCalled();
  await button(/Already in this chat/).click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  // Bea's board is in this list as well, with the role 'editor', so only owned boards are counted.
  const own = (await boardsApi.list()).boards.filter(({ role }) => role === 'owner');
  expect(own).toHaveLength(1);
});

test.each([
  ['is refused', 403, true],
  ['waits for a network', 503, false],
])(
  'nothing is shared while it is unknown who could open it: the answer %s',
  async (_, status, isOnline) => {
    const fault = { path: '/api/boards/dialog', kind: 'refuse', status, times: 9 } as const;
    await controlServer({ fault });
    await boardsApi.create('Hike', 'teal', 'simple');
    onlineManager.setOnline(isOnline);
    await show();
    await expect.element(page.getByRole('alert')).toHaveTextContent('Could not confirm');
    await expect.element(button(/Hike/)).not.toBeInTheDocument();
  },
);

test.each([
  [403, 'This board is no longer shared with this conversation.'],
  [503, 'Check your connection and try again.'],
])('a board that the server answers with %i says why it is not there', async (status, words) => {
  const { board } = await boardsApi.create('Hike', 'teal', 'simple');
  const path = `/api/boards/${board.id}`;
  // The path holds the new board's id, so the fault can be set only after the creation.
  await controlServer({ fault: { path, kind: 'refuse', status, times: 9 } });
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ChatBoardCard boardId={board.id} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await expect.element(page.getByText(words)).toBeVisible();
});
