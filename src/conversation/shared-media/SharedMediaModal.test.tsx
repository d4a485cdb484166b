/*
 * Renders the modal in a browser against a test server and checks two things: a refused list
 * offers another try instead of looking empty, and an attachment keeps its own name and is
 * downloaded only when opened. `beforeAll` makes the two people that the tests share. The second
 * test sends as one person and looks as the other, with the server's answer altered on the way.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { DialogMediaItem } from '@/contract/messages';
import { getDialogMedia } from '@/messaging/api/dialogs';
import { uploadAttachment } from '@/messaging/uploads/uploadAttachment';
import { addTestMessages, createDirect, createTestGroup } from '@/testing/conversations';
import { meetPeople, notices, part } from '@/testing/device';
import { requestLog, serve } from '@/testing/network';
import { actAs, type Person } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { SharedMediaModal } from './SharedMediaModal';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [ada, bea] = await meetPeople();
});
afterAll(part);

const show = (dialogId: number) =>
  render(
    <QueryClientProvider client={queryClient}>
      <SharedMediaModal open dialogId={dialogId} isDirect onClose={() => undefined} />
    </QueryClientProvider>,
  );

test('a list that cannot be read is no empty one', async () => {
  const dialogId = await createTestGroup([ada.userId]);
  const path = `/api/chat/dialogs/${dialogId}/media`;
  // Enough refusals that repeated requests by the app itself do not use them up before the button
  // is seen.
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 403, times: 99 } });
  await show(dialogId);
  const again = page.getByRole('button', { name: 'Try again' });
  await expect.element(again).toBeVisible();
  await controlServer({ clear: true });
  // The list may have come back by itself before.
  (again.query() as HTMLElement | null)?.click();
  await expect.element(page.getByText('No media yet')).toBeVisible();
});

test('a file that this device has never seen opens, and the server puts no name on it', async () => {
  const target = await createDirect(ada, bea);
  const { dialogId } = target;
  const data = new Blob(['Two thermoses'], { type: 'text/plain' });
  const file = { fileName: 'packing.txt', mimeType: data.type, type: 'file' } as const;
  await uploadAttachment({ ...target, ...file, data });
  const path = `/api/chat/dialogs/${dialogId}/media`;
  const stored = async () => (await getDialogMedia(dialogId)).length;
  await expect.poll(stored).toBe(1);
  // Neither type has a tab to itself: `voice` belongs to Audio, and `video_message` shows under
  // All alone. With the file they make the 3 items expected below.
  await addTestMessages(dialogId, ada.userId, [{ type: 'voice' }, { type: 'video_message' }]);

  await actAs(bea);
  // Without this, the second person could be shown what the cache still holds from the first.
  queryClient.clear();
  // Gives each item a wrong file name and readable words that the sender never wrote. The tile
  // must still say packing.txt.
  serve(path, ({ media }: { media: DialogMediaItem[] }) => ({
    media: media.map((item) => ({ ...item, filename: 'virus.exe', _plaintext: 'words of hers' })),
  }));
  await show(dialogId);
  await expect.element(page.getByText('3 items')).toBeVisible();
  const tiles = page.getByRole('tabpanel').getByRole('button');
  await expect.element(page.getByRole('button', { name: 'packing.txt' })).toBeVisible();
  const downloads = () => requestLog.filter((line) => line.includes('/uploads/')).length;
  // Taken once the list is drawn, so the comparison further down covers only the switching of
  // tabs.
  const before = downloads();

  await page.getByRole('tab', { name: 'Audio' }).click();
  // `tiles` is a locator and is looked up anew here, so it counts what the Audio tab shows: the
  // voice message alone.
  expect(tiles.elements()).toHaveLength(1);
  await page.getByRole('tab', { name: 'Photos' }).click();
  await expect.element(page.getByText('Nothing in this category yet.')).toBeVisible();
  await page.getByRole('tab', { name: 'Files' }).click();
  expect(downloads()).toBe(before);
  await page.getByRole('button', { name: 'packing.txt' }).click();
  await expect.element(page.getByText('Two thermoses')).toBeVisible();
  expect(notices).toEqual([]);
  serve(path);
});
