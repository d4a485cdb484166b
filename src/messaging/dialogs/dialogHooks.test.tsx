/*
 * Runs the conversation hooks against the test server with the app's own query client. The tests
 * look at the moments between two states: a placeholder before the details, a list reordered while
 * somebody chooses, and a saved list whose refresh is held back. As the cache outlives each test,
 * they set or remove its entries where they depend on them.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { toCurrentUser } from '@/contract/users';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { readFirst } from '@/messaging/api/readFirst';
import { createTestChannel } from '@/testing/conversations';
import * as device from '@/testing/device';
import { registerTestAccount } from '@/testing/people';
import { useDialogDetail, useDialogs, useDialogsToChoose } from './dialogHooks';

const wrapper = ({ children }: { children: React.ReactNode }) => (
  <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
);

test('a conversation shows what the list knows until its details are there', async () => {
  const user = toCurrentUser(await registerTestAccount());
  const channel = await createTestChannel([user.id], 'News');
  device.signIn(user);
  const list = await renderHook(() => useDialogs(), { wrapper });
  // The list has to be cached first, for the placeholder of the next hook is made from it.
  await expect.poll(() => list.result.current.data).toHaveLength(1);
  const { result } = await renderHook(() => useDialogDetail(channel), { wrapper });
  expect(result.current).toMatchObject({
    isPlaceholderData: true,
    data: { title: 'News' },
  });
  // The list does not say, and "Private" would be untrue.
  expect(result.current.data).not.toHaveProperty('isPublic');
  await expect.poll(() => result.current.isPlaceholderData).toBe(false);
  expect(queryClient.getQueryData(queryKeys.dialog(channel))).toMatchObject({
    canViewMembers: true,
  });
});

test('where somebody chooses a conversation, none moves under the finger', async () => {
  const user = toCurrentUser(await registerTestAccount());
  for (const title of ['News', 'Sport']) await createTestChannel([user.id], title);
  device.signIn(user);
  // A list left in the cache would be taken at the first render and held from then on.
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
  const { result } = await renderHook(
    () => ({ live: useDialogs().data, held: useDialogsToChoose() }),
    { wrapper },
  );
  // The hook keeps the first list it gets, so both channels must be in it.
  await expect.poll(() => result.current.held).toHaveLength(2);
  const { held } = result.current;
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) => dialogs?.toReversed());
  // Waits until the live list has really turned round; only then does the unchanged held list
  // prove anything.
  await expect.poll(() => result.current.live?.[0]).toBe(held?.[1]);
  expect(result.current.held).toBe(held);
});

test('the saved list gives way to a download, and one that somebody has changed does not', async () => {
  const user = toCurrentUser(await registerTestAccount());
  await createTestChannel([user.id], 'News');
  device.signIn(user);
  // An update time of 0 makes the empty list stale, so mounting the hook would normally fetch it
  // again.
  queryClient.setQueryData(queryKeys.dialogs, [], { updatedAt: 0 });
  let end: () => void = () => undefined;
  // The promise stays open until `end` is called, which keeps the download going for the whole
  // test.
  void readFirst(new Promise<void>((resolve) => (end = resolve)));
  await renderHook(() => useDialogs(), { wrapper });
  const listed = () => queryClient.getQueryData(queryKeys.dialogs);
  // Time enough for a refresh that did not wait to replace the empty list.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(listed()).toEqual([]);
  const begun = performance.now();
  // A reported change has to fetch the list while the download is still open, and without waiting
  // long for it.
  await dialogListChanged();
  expect(listed()).toHaveLength(1);
  expect(performance.now() - begun).toBeLessThan(5000);
  end();
});
