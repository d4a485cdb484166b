/*
 * Plays the life of a large group on four pages at once: an owner on a phone, an admin, a member
 * who is removed and a guest who asks to join. The steps build on each other, from roles and a
 * public listing to a request, a removal and a departure, so they cannot be reordered or run
 * alone. Small helpers work the menus, and `row` finds a person in the open Members dialog.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './device.ts';

const phone = { width: 390, height: 844 };
const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
const photo = { name: 'ridge.png', mimeType: 'image/png', buffer: picture };

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name });
/**
 * Matches a part of the text and ignores case, so `walker_1` would also find `walker_123`. It
 * suits names that do not begin another one.
 */
const row = (page: Page, username: string) =>
  dialog(page, 'Members')
    .getByRole('listitem')
    .filter({ hasText: `@${username}` });

async function choose(page: Page, item: string): Promise<void> {
  await press(page, 'Conversation options');
  await page.getByRole('menuitem', { name: item, exact: true }).click();
}

async function chooseFor(page: Page, username: string, item: string): Promise<void> {
  await row(page, username).getByRole('button', { name: 'Member options' }).click();
  await page.getByRole('menuitem', { name: item, exact: true }).click();
}

async function write(page: Page, text: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Message' }).fill(text);
  await press(page, 'Send message');
}

test('a group of two hundred is run from a phone while another admin is at work', async ({
  join,
  server,
}) => {
  test.setTimeout(240_000);
  const [mina, omid, sara, leila] = await Promise.all([
    join('mina'),
    join('omid'),
    join('sara'),
    join('leila'),
  ]);
  const [owner, admin, member, guest] = [mina, omid, sara, leila].map(
    ({ device }) => device.page,
  ) as [Page, Page, Page, Page];
  // 197 accounts and the three people below make 200. Leila is left out, because she has to ask to
  // join.
  const others = await Promise.all(
    Array.from({ length: 197 }, (_, n) =>
      server.addAccount({ username: `walker_${n}`, password: 'open sesame 12' }),
    ),
  );
  // Leila's id is missing on purpose; `guest` is her page.
  const userIds = [mina.userId, omid.userId, sara.userId, ...others];
  const group = await server.addConversation({ type: 'group', userIds, title: 'Trail club' });
  await owner.setViewportSize(phone);
  await Promise.all([owner, admin, member].map((page) => page.goto(`/chat/${group}`)));

  await test.step('she names an admin, and lets people ask to join', async () => {
    await choose(owner, 'Members');
    await expect(dialog(owner, 'Members')).toContainText('200 Members');
    const name = dialog(owner, 'Members').getByRole('textbox');
    // The capital and the @ are deliberate: the search has to find `walker_123` all the same, and
    // nobody else.
    await name.fill('@Walker_123');
    await expect(dialog(owner, 'Members').getByRole('listitem')).toHaveCount(1);
    // With the search still filled, the list would not show Omid's row for the next step.
    await name.clear();
    await chooseFor(owner, 'omid', 'Promote to admin');
    await expect(row(owner, 'omid')).toContainText('admin');
    await owner.getByRole('tab', { name: 'Permissions' }).click();
    const whoCanJoin = owner.getByRole('combobox', { name: 'Who can join' });
    await whoCanJoin.selectOption('Ask an admin first');
    await expect(whoCanJoin).toBeEnabled();
    // The option is chosen by its label, but the field holds its value.
    await expect(whoCanJoin).toHaveValue('approval');
    await press(owner, 'Close');
    await choose(owner, 'Group info');
    await press(owner, 'Edit');
    await dialog(owner, 'Group info').locator('input[type=file]').setInputFiles(photo);
    await expect(owner.getByText('Group photo updated')).toBeVisible();
    // The guest finds the group by search in the next step, which needs it to be listed.
    await owner.getByRole('switch', { name: 'List in the public directory' }).click();
    await press(owner, 'Save');
    await expect(dialog(owner, 'Group info').getByText('Public', { exact: true })).toBeVisible();
    await press(owner, 'Close');
  });

  await test.step('both admins answer the same request', async () => {
    // The admin has the dialog open before the request is made, so the request must appear there
    // without a reload.
    await choose(admin, 'Members');
    await guest.keyboard.press('Control+k');
    await guest.getByRole('dialog').getByRole('textbox').fill('Trail');
    await guest
      .getByRole('dialog')
      .getByRole('button', { name: /Trail club/ })
      .click();
    await press(owner, '1 asks to join');
    // Both buttons are looked up before either is pressed. A locator would search again at its
    // click, and wait in vain once the other answer had removed the button.
    const approve = [owner, admin].map((page) => page.getByRole('button', { name: 'Approve' }));
    for (const button of approve) await expect(button).toBeVisible();
    // The answer to the first one takes the other one's button away, sometimes before a mouse is there.
    const buttons = await Promise.all(approve.map((button) => button.elementHandle()));
    // Events sent straight to the elements skip the wait for a visible, steady button, so the two
    // answers leave nearly together.
    await Promise.all(buttons.map((button) => button?.dispatchEvent('click')));
    for (const page of [owner, admin]) {
      await expect(page.getByRole('button', { name: 'Approve' })).toBeHidden();
      // The check fails on more than one match, so it also shows that two approvals did not let
      // her in twice.
      await expect(row(page, 'leila').filter({ hasText: 'joined' })).toBeVisible();
    }
    await guest.goto(`/chat/${group}`);
    await press(owner, 'Close');
    await write(owner, 'Welcome, Leila');
    await expect(guest.getByRole('article', { name: /Welcome, Leila/ })).toBeVisible();
  });

  await test.step('who is removed sees nothing new', async () => {
    // Sara has to receive this while she is a member. Without it, her missing the later message
    // would prove little.
    await expect(member.getByRole('article', { name: /Welcome, Leila/ })).toBeVisible();
    await chooseFor(admin, 'sara', 'Mute for 1 hour');
    await expect(row(admin, 'sara')).toContainText('muted');
    await chooseFor(admin, 'sara', 'Remove');
    await expect(row(admin, 'sara')).toBeHidden();
    // She is taken out of the open conversation without doing anything herself.
    await expect(member).toHaveURL(/\/chat$/);
    await write(owner, 'A surprise for Sara');
    // Waits until the message has reached another member, so that its absence on Sara's page means
    // something.
    await expect(guest.getByRole('article', { name: /A surprise/ })).toBeVisible();
    // The address of the group must not lead her back in either.
    await member.goto(`/chat/${group}`);
    await expect(member).toHaveURL(/\/chat$/);
    await expect(member.getByText(/surprise|Trail club/)).toBeHidden();
    // The first entry is the latest act, the removal, and not the mute before it.
    await admin.getByRole('tab', { name: 'History' }).click();
    await expect(dialog(admin, 'Members').getByRole('listitem').first()).toContainText(
      'removed@sara · by @omid',
    );
  });

  await test.step('a photo is behind the messages, and whoever leaves is out', async () => {
    await choose(guest, 'Chat appearance');
    await dialog(guest, 'Chat appearance').locator('input[type=file]').setInputFiles(photo);
    await guest.getByRole('slider', { name: 'Darken' }).fill('20');
    await press(guest, 'Done');
    // The slider's 20 becomes an opacity of 0.2 in a dark layer, which comes before the uploaded
    // picture in the same property.
    await expect(guest.locator('.wallpaper > div')).toHaveCSS(
      'background-image',
      /rgba\(0, 0, 0, 0\.2\).*\/uploads\/wallpapers\//,
    );
    await choose(guest, 'Members');
    await press(guest, 'Leave group');
    await expect(guest).toHaveURL(/\/chat$/);
    await expect(guest.getByText('You left the group')).toBeVisible();
    // Leaving by choice must not look like a conversation that failed to load.
    await expect(guest.getByText(/can’t open|no longer there/)).toBeHidden();
  });
});
