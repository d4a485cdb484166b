/*
 * Runs the group info modal in a browser against groups created through the messaging API, acting
 * in turn as two people. One test covers merging the edits of two admins, one covers what a plain
 * member with the right to edit sees, and one covers the part for platform staff. The people are
 * shared by all tests, while each test creates its own group. Switching person with `actAs`
 * changes who the following API calls are made as, so the order of those calls matters.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { getDialog, updateDialogInfo } from '@/messaging/api/dialogs';
import { changeMemberRole, updateGroupSettings } from '@/messaging/api/groups';
import { useAuthStore } from '@/session/authStore';
import { createTestGroup } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { actAs, type Person } from '@/testing/people';
import { GroupInfoModal } from './GroupInfoModal';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [ada, bea] = await meetPeople();
});
afterAll(part);

const nothing = () => undefined;
const show = (dialogId: number) =>
  render(
    <QueryClientProvider client={queryClient}>
      <GroupInfoModal
        open
        dialogId={dialogId}
        onClose={nothing}
        onOpenMembers={nothing}
        onOpenSearch={nothing}
        onOpenAppearance={nothing}
      />
    </QueryClientProvider>,
  );
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('two admins who edit at once keep what the other one has changed', async () => {
  const dialogId = await createTestGroup([ada.userId, bea.userId], 'Hut');
  // Gives every field a known start, so that the final check can tell a kept value from a changed
  // one.
  await updateDialogInfo(dialogId, { isPublic: true, description: 'Old', publicUsername: 'hut' });
  await changeMemberRole(dialogId, bea.userId, 'admin');
  await show(dialogId);
  await button('Edit').click();
  const listed = page.getByRole('switch', { name: 'List in the public directory' });
  await expect.element(listed).toBeChecked();
  // Blank on purpose: `changesOf` trims it to an empty string and sends null, which clears the
  // description.
  await page.getByRole('textbox', { name: 'Description' }).fill('  ');
  // `typedHandle` drops the hyphen, keeps the underscore and lowers the case, so the field holds
  // `my_room1`.
  await page.getByRole('textbox', { name: 'Public handle' }).fill('My_Room-1');

  await actAs(bea);
  // Touches the two fields that the open form has not edited: the title and the listing.
  await updateDialogInfo(dialogId, { isPublic: false, title: 'Cabin' });
  await actAs(ada);
  // The switch follows the other admin's change although the form is in edit mode, since it is not
  // among the edited fields. Waiting for it also makes sure that the change has arrived before
  // saving.
  await expect.element(listed).not.toBeChecked();
  await button('Save').click();
  await expect.element(button('Edit')).toBeVisible();
  // Title and listing come from the second admin, description and handle from the first: neither
  // save has undone the other.
  expect(await getDialog(dialogId)).toMatchObject({
    title: 'Cabin',
    description: null,
    publicUsername: 'my_room1',
    isPublic: false,
  });
});

test('a member who may change the information does not decide how the group is found', async () => {
  // Here the other person comes first and later acts as the owner who grants the permission.
  const dialogId = await createTestGroup([bea.userId, ada.userId], 'Hut');
  await show(dialogId);
  await expect.element(page.getByRole('heading', { name: 'Hut' })).toBeVisible();
  // Read at once, without waiting, which is meaningful only because the heading above shows that
  // the details have loaded.
  expect(button('Edit').elements()).toEqual([]);
  await actAs(bea);
  await updateGroupSettings(dialogId, { defaultPermissions: { changeInfo: true } });
  await actAs(ada);
  // This page may have read meanwhile what the owner sees.
  await dialogChanged(dialogId);
  await button('Edit').click();
  const handle = page.getByRole('textbox', { name: 'Public handle' });
  // Being allowed to change the information opens the form, but the handle field needs the role of
  // owner or admin.
  await expect.element(handle).not.toBeInTheDocument();
  await page.getByRole('textbox', { name: 'Group name' }).fill('Cabin');
  await button('Save').click();
  await expect.element(page.getByRole('heading', { name: 'Cabin' })).toBeVisible();
});

test('only the staff of the server is asked about training', async () => {
  const dialogId = await createTestGroup([ada.userId, bea.userId], 'Hut');
  await show(dialogId);
  await expect.element(page.getByRole('heading', { name: 'Hut' })).toBeVisible();
  const question = page.getByText('Training dataset consent');
  expect(question.elements()).toEqual([]);
  const { user, setUser } = useAuthStore.getState();
  // Changes the role in the local store only, which is what `useStaffPart` reads to decide whether
  // to load the part.
  if (user) setUser({ ...user, platformRole: 'admin' });
  await question.click();
  await expect.element(button('Preview messages safely')).toBeVisible();
});
