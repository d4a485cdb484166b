/*
 * Follows two members of a group through a poll, a shared board and a story with a photo. One uses
 * the app in English, the other in Persian on a narrow screen, and what one does is checked on the
 * page of the other. Bodies of requests and frames of sockets from the first page are gathered as
 * they go out, so that the poll step can look for its words in them.
 */
import { Device, expect, test } from './device.ts';
import { inPersian } from './language.ts';

test('a group decides, plans on a board, and shares a photo for a day', async ({
  join,
  server,
}) => {
  test.setTimeout(240_000);
  const [{ device: mina }, second] = await Promise.all([join('mina'), join('sara')]);
  // Stories are for those one writes to.
  await mina.meet('sara');
  await mina.write('Are you coming?');
  const group = await mina.createGroup('Weekend hike', ['sara']);
  // The page stays the same; only the language in which buttons and fields are looked up changes.
  // The stored language is set next, and the page loads with it when the group is opened.
  const sara = new Device(second.device.page, inPersian);
  await sara.page.setViewportSize({ width: 390, height: 844 });
  await sara.page.evaluate(() => localStorage.setItem('osmire.language', 'fa'));
  const toldServer: string[] = [];
  // A request without a body adds an empty string, which does no harm when everything is joined
  // for the search.
  mina.page.on('request', (request) => toldServer.push(request.postData() ?? ''));
  mina.page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => toldServer.push(String(payload))),
  );
  await sara.page.goto(`/chat/${group}`);

  await test.step('they vote, and the one who asked closes the vote', async () => {
    await mina.attach('Poll');
    await mina.field('Question').fill('When do we set off?');
    await mina.page.getByLabel('Choice 1', { exact: true }).fill('Thursday, 6:30');
    // Differs from the first choice only in its capital letter and the space at the end, and must
    // still count as the same, which keeps the button disabled.
    await mina.page.getByLabel('Choice 2', { exact: true }).fill('thursday, 6:30 ');
    await expect(mina.button('Send poll')).toBeDisabled();
    await mina.page.getByLabel('Choice 2', { exact: true }).fill('Friday, 9:00');
    await mina.button('Send poll').click();
    const pollOf = ({ page }: Device) => page.getByRole('region', { name: /set off/ });
    const [asked, read] = [pollOf(mina), pollOf(sara)];
    await sara.page.getByRole('button', { name: 'Friday, 9:00' }).click();
    await expect(read).toContainText(inPersian('Your vote is counted'));
    await expect(asked).toContainText('1 vote');
    // One vote each for Friday and Thursday makes 1 of 2, so 50%. The Persian page must show the
    // same share in its own digits.
    await mina.page.getByRole('button', { name: 'Thursday, 6:30' }).click();
    await expect(asked).toContainText('50%');
    await expect(read).toContainText('۵۰٪');
    await mina.button('Close voting').click();
    await expect(read).toContainText(inPersian('Poll closed'));
    // This has to be found first: it shows that the poll was among what was gathered. The search
    // for the question and the choices would also come up empty on an empty list.
    expect(toldServer.join()).toContain('optionCount');
    expect(toldServer.join()).not.toMatch(/set off|Thursday|Friday/);
  });

  await test.step('a board is made in the conversation, opened by all, and taken away', async () => {
    await mina.attach('Board');
    await mina.page.getByRole('tab', { name: 'New board' }).click();
    await mina.field('Board name').fill('Packing list');
    await mina.button('Create and share').click();
    await expect(mina.dialog('Boards in this chat')).toBeHidden();
    const card = sara.page.getByRole('log').getByRole('link', { name: /Packing list/ });
    await expect(card).toContainText(inPersian('Open board'));

    await mina.attach('Board');
    await mina.button('Remove Packing list from this chat').click();
    await mina.button('Remove access').click();
    await expect(mina.page.getByText('Already connected')).toBeHidden();
    // The sheet that led here may still be leaving, with a button of the same name.
    await mina.dialog('Boards in this chat').getByRole('button', { name: 'Close' }).click();
    // Loads the conversation afresh, so the card is judged by the access that is left now.
    await sara.page.reload();
    await expect(sara.page.getByText(inPersian('Board unavailable'))).toBeVisible();
  });

  await test.step('a photo is published once though the answer got lost, seen, and deleted', async () => {
    await mina.page.goto('/chat');
    // A screenshot of the page serves as the photo, so the test needs no picture file.
    const photo = { name: 'view.png', mimeType: 'image/png', buffer: await mina.page.screenshot() };
    await mina.page.getByLabel('Add story photo').setInputFiles(photo);
    await mina.field('Story caption').fill('First light');
    // Set up before the press and used up after one request. The app must still get to “Story
    // published” although the answer to its first attempt never arrives.
    await server.breakOn({
      path: '/api/stories',
      method: 'POST',
      kind: 'lose-answer',
      times: 1,
    });
    await mina.button('Share story').click();
    await expect(mina.page.getByText('Story published')).toBeVisible();

    await sara.page.goto('/chat');
    // Other buttons may carry this name too, so the one that is also a story item is taken.
    const ring = sara.page
      .getByRole('button', { name: /mina/ })
      .and(sara.page.locator('.story-item'));
    await ring.click();
    await expect(sara.page.getByRole('img', { name: 'First light' })).toBeVisible();
    // Nothing is pressed to close the story; the test waits until it goes away by itself.
    await expect(sara.page.getByRole('dialog')).toBeHidden();

    await mina.button('View my story').click();
    await expect(mina.page.getByRole('img', { name: 'First light' })).toBeVisible();
    await mina.button('1 view').click();
    const activity = mina.dialog('Story activity');
    // A single pattern needs exactly one list item, so a second entry for the same viewer would
    // fail here.
    await expect(activity.getByRole('listitem')).toHaveText(/sara/);
    await activity.getByRole('button', { name: 'Delete story' }).click();
    await activity.getByRole('button', { name: 'Delete permanently' }).click();
    await expect(mina.button('Add story')).toBeVisible();
    // The other page is not reloaded, so the deletion has to reach it while it is open.
    await expect(ring).toBeHidden();
  });
});
