/*
 * Runs the join request list and the members dialog in a browser, with people registered afresh
 * for each test. Calls to the API act for whoever actAs named last, so the switches between people
 * must stay in their order. The first test measures that rows and buttons do not shift after an
 * answer; the second compares the rows shown as not approved with the members in the latest group
 * state.
 */
import '@/appearance/styles.css';
import './members.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { latestGroupState } from '@/crypto/group/membershipPublishing';
import { joinDialog } from '@/messaging/api/dialogs';
import { addGroupMember, getJoinRequests } from '@/messaging/api/groups';
import { changeJoinPolicy, startGroup } from '@/messaging/dialogs/groupMembership';
import { actAs, registerPerson } from '@/testing/people';
import { GroupMembersModal } from './GroupMembersModal';
import { JoinRequests } from './JoinRequests';

test('the next request does not come under the finger that has answered one', async () => {
  // The first person owns the group; the other two become the guests who ask to join.
  const [ada, ...guests] = [await registerPerson(), await registerPerson(), await registerPerson()];
  await actAs(ada);
  const group = await startGroup(ada.userId, { title: 'Club', isPublic: true }, []);
  // Must come before the guests join, so that they end up waiting for approval.
  await changeJoinPolicy(ada.userId, group, 'approval');
  for (const guest of guests) {
    await actAs(guest);
    await joinDialog(group);
  }
  await actAs(ada);
  await page.viewport(320, 700);
  await render(
    <QueryClientProvider client={queryClient}>
      <JoinRequests dialogId={group} />
    </QueryClientProvider>,
  );
  const approve = page.getByRole('button', { name: 'Approve' });
  // A visible second button means that both rows are there. Measuring earlier could record a list
  // that is still growing.
  await expect.element(approve.nth(1)).toBeVisible();
  const places = () =>
    page
      .getByRole('listitem')
      .elements()
      .map((row) => row.getBoundingClientRect().y);
  const before = places();
  // Taken before the click, since afterwards the button at this place is hidden.
  const { x, y } = approve.first().element().getBoundingClientRect();
  await approve.first().click();
  await expect.element(page.getByText('Request approved')).toBeVisible();
  expect(places()).toEqual(before);
  // A point 9 pixels inside the old button must hit something that is not part of a button. If it
  // hit no element at all, the result would be undefined and toBeNull would fail.
  expect(document.elementFromPoint(x + 9, y + 9)?.closest('button')).toBeNull();
  // The first row belonged to the first guest, so the second is the one left.
  expect((await getJoinRequests(group)).map(({ id }) => id)).toEqual([guests[1]?.userId]);
});

test('an admin finds whom the server lists without an approval, and lets them in', async () => {
  const [ada, eve, zoe] = [await registerPerson(), await registerPerson(), await registerPerson()];
  await actAs(ada);
  const group = await startGroup(ada.userId, { title: 'Family', isPublic: false }, []);
  // Adds them for the server alone: both are listed, yet the group state checked below still names
  // just the owner.
  for (const username of [eve.username, zoe.username]) await addGroupMember(group, { username });
  await page.viewport(390, 900);
  const onClose = vi.fn();
  await render(
    <MemoryRouter>
      <QueryClientProvider client={queryClient}>
        <GroupMembersModal open dialogId={group} onClose={onClose} onLeft={() => undefined} />
      </QueryClientProvider>
    </MemoryRouter>,
  );
  // A function, so that each check reads the group state again.
  const signed = async () => (await latestGroupState(group))?.members;
  const waiting = page.getByText('not approved yet');
  await expect.poll(() => waiting.elements()).toHaveLength(2);
  expect(await signed()).toEqual([ada.userId]);
  await page.getByRole('button', { name: 'Approve' }).first().click();
  // The row loses its mark once the approval is through, so waiting for it comes before reading
  // the group state.
  await expect.poll(() => waiting.elements()).toHaveLength(1);
  expect(await signed()).toEqual([ada.userId, eve.userId]);

  // By the search as well, as anybody else who is not in the group.
  await page.getByPlaceholder('Enter full name or @username').fill(zoe.username);
  await page.getByRole('button', { name: `@${zoe.username}` }).click();
  await expect.poll(() => waiting.elements()).toHaveLength(0);
  expect(await signed()).toEqual([ada.userId, eve.userId, zoe.userId]);

  // A name that somebody has looked for is no work of theirs: nobody asks for it.
  await page.getByPlaceholder('Enter full name or @username').fill('Zoe');
  // The search field still holds text here, and one press of Escape must close the dialog all the
  // same.
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});
