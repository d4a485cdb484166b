/*
 * Checks what is read again, and how often, after a conversation or a person has changed. Each
 * test signs in a new account, makes a group and fills the shared query client, then compares the
 * cache or the logged GET requests with what is expected. The cache and the request log outlive a
 * single step, so the log is emptied right before the step whose requests count.
 */
import { type FetchQueryOptions, type QueryKey, QueryObserver } from '@tanstack/react-query';
import { afterEach, expect, test } from 'vitest';
import { apiPut } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { dialogSecurityQuery } from '@/crypto/securityQueries';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { createTestGroup } from '@/testing/conversations';
import { holdRequests, requestLog } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { dialogChanged, dialogGone, refreshDialog } from './dialogChanged';
import { updateDialogInfo } from './dialogs';
import { membersOf } from './groups';
import { refreshPerson } from './personChanged';
import { dialogInfoQuery, dialogQuery, rosterQuery } from './queries';

/**
 * How to unsubscribe the observers of the running test. The splice empties the list as it hands
 * them over, so the next test starts with none.
 */
const screens: (() => void)[] = [];
afterEach(() => {
  for (const leave of screens.splice(0)) leave();
});

/** Shows the results of these queries, once they are there. */
async function show(...queries: object[]): Promise<void> {
  // Fetched before it is observed, so that this settles only with the data in the cache, and a
  // failed reading fails the test.
  for (const query of queries as FetchQueryOptions[]) {
    await queryClient.fetchQuery(query);
    screens.push(new QueryObserver(queryClient, query).subscribe(() => undefined));
  }
}

/**
 * Sorted, because requests that run side by side may be logged in a different order each time.
 */
const reads = () => requestLog.filter((line) => line.startsWith('GET')).toSorted();

test('an own change is everywhere at once, and the news of it cost no second reading', async () => {
  const { id } = await signInNewAccount();
  const dialogId = await createTestGroup([id], 'Picnic');
  await show(dialogsQuery(), dialogQuery(dialogId), dialogInfoQuery(dialogId));
  // The second round runs on whatever timers and notes the first one has left behind.
  for (const title of ['Feast', 'Banquet']) {
    await updateDialogInfo(dialogId, { title });
    // The PATCH is done by now, so only the readings that follow it are counted.
    requestLog.length = 0;
    // The own change takes over what this news has queued, its second call shares the reading of
    // the first, and the news after it is skipped because that reading is still awaited.
    refreshDialog(dialogId);
    const read = [dialogChanged(dialogId), dialogChanged(dialogId)];
    refreshDialog(dialogId);
    await Promise.all(read);
    expect(queryClient.getQueryData(queryKeys.dialog(dialogId))?.title).toBe(title);
    const listed = () => queryClient.getQueryData(queryKeys.dialogs)?.map((dialog) => dialog.title);
    // Polled, because dialogChanged does not wait for the list.
    await expect.poll(listed).toEqual([title]);
    const path = '/api/chat/dialogs';
    // The info is not named by dialogChanged. It comes along because invalidating a key also
    // reaches the longer keys that begin with it.
    expect(reads()).toEqual([
      `GET ${path}`,
      `GET ${path}/${dialogId}`,
      `GET ${path}/${dialogId}/info`,
    ]);
  }
});

test('who has changed something does not wait for the whole list', async () => {
  const { id } = await signInNewAccount();
  const dialogId = await createTestGroup([id]);
  await show(dialogsQuery());
  const release = holdRequests('/api/chat/dialogs');
  await dialogChanged(dialogId);
  // The list is still being read although dialogChanged has settled.
  expect(queryClient.isFetching({ queryKey: queryKeys.dialogs })).toBe(1);
  release();
});

test('a new name of their own is read where others see it, and not in the whole list', async () => {
  const { id } = await signInNewAccount();
  const dialogId = await createTestGroup([id]);
  await show(dialogsQuery(), rosterQuery(dialogId));
  requestLog.length = 0;
  // For the own account the list and the contacts are left out, but the roster holds this person
  // and is on the screen.
  refreshPerson(id);
  const members = `GET /api/chat/groups/${dialogId}/members`;
  await expect.poll(reads).toEqual([members]);
});

test('a group that stays open shows the new face of a member without reading all of them again', async () => {
  const { id } = await signInNewAccount();
  const dialogId = await createTestGroup([id]);
  // A disabled observer counts as open but not as active, so invalidation does not read the roster
  // again. The fetch in show fills it all the same.
  await show({ ...rosterQuery(dialogId), enabled: false });
  await apiPut('/api/user/profile', { displayName: 'Mina K' });
  requestLog.length = 0;
  refreshPerson(id);
  const names = () =>
    membersOf(queryClient.getQueryData(queryKeys.groupMembers(dialogId)) ?? []).map(
      (member) => member.display_name,
    );
  await expect.poll(names).toEqual(['Mina K']);
  expect(reads()).toEqual([`GET /api/user/profile/${id}`]);
});

test('nothing is kept of a conversation that is gone', async () => {
  const { id } = await signInNewAccount();
  const dialogId = await createTestGroup([id]);
  // Fetched without an observer, these entries are inactive, the kind that dialogGone removes.
  await queryClient.fetchQuery(dialogQuery(dialogId));
  await queryClient.fetchQuery(rosterQuery(dialogId));
  await queryClient.fetchQuery(dialogSecurityQuery(dialogId));
  dialogGone(dialogId);
  const isOfIt = ({ queryKey }: { queryKey: QueryKey }) => queryKey.includes(dialogId);
  expect(queryClient.getQueryCache().getAll().filter(isOfIt)).toEqual([]);
});
