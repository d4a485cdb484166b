/*
 * Takes two accounts through one conversation divided into folders, with one page in English and
 * the other narrow and in Persian. The steps build on each other: the folder made in the first
 * holds the message from which the second starts a branch, and both pages must be back at all
 * messages before the third writes what is to be sorted. The last step looks for the photo and the
 * text file that were sent before there was a folder.
 */
import { Device, expect, test } from './device.ts';
import { inPersian } from './language.ts';

/**
 * Wraps a page that `join` has already signed in, so a `Sorter` and the device it came from drive
 * the same page.
 */
class Sorter extends Device {
  /**
   * `name` is compared as it stands and may be a part of the text, since a button can also carry a
   * count. Names that belong to the app therefore go through `say` on the Persian page, while
   * names that people typed do not.
   */
  folder = (name: string) =>
    this.dialog('Chat folders').getByRole('button').filter({ hasText: name });
}

test('two people keep their conversation in folders, and AI sorts the rest', async ({ join }) => {
  test.setTimeout(240_000);
  const [one, other] = await Promise.all([join('mina'), join('sara')]);
  const mina = new Sorter(one.device.page);
  const dialogId = await mina.meet('sara');
  const photo = {
    name: 'photo.jpg',
    mimeType: 'image/jpeg',
    buffer: await mina.page.screenshot({ type: 'jpeg' }),
  };
  await mina.sendFiles('Gallery', [photo]);
  const list = {
    name: 'packing.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from('Two thermoses'),
  };
  await mina.sendFiles('File', [list], 'For the trip');
  const phone = other.device.page;
  await phone.setViewportSize({ width: 390, height: 844 });
  await phone.evaluate(() => localStorage.setItem('osmire.language', 'fa'));
  // With the translator given, labels can be passed in English here and are looked up in Persian.
  const sara = new Sorter(phone, inPersian);
  await phone.goto(`/chat/${dialogId}`);

  await test.step('what is said in a folder stays in it, for both', async () => {
    await mina.write('Good morning');
    await mina.button('Chat folders').click();
    await mina.button('New folder').click();
    await mina.page.getByRole('textbox', { name: 'Category name' }).fill('Weekend');
    await mina.button('Add category').click();
    await expect(mina.dialog('Chat folders')).toBeHidden();
    // Adding a folder also opens it, which is why the earlier message is gone from view and the
    // next one written lands in the folder.
    await expect(mina.button('Chat folders')).toContainText('Weekend');
    await expect(mina.message('Good morning')).toBeHidden();
    await mina.write('We start at nine');
    // The name and the count of one message stand in neighbouring elements, so their texts join
    // without a space.
    await expect(mina.button('Chat folders')).toContainText('Weekend1');
    await sara.button('Chat folders').click();
    await sara.folder('Weekend').click();
    await expect(sara.message('We start at nine')).toBeVisible();
    await expect(sara.message('Good morning')).toBeHidden();
  });

  await test.step('a message begins a branch of its own', async () => {
    await sara.message('We start at nine').press('Enter');
    await sara.button('Open new branch').click();
    const dialog = sara.dialog('Open new branch');
    await dialog.getByRole('textbox').fill('خرید');
    await sara.button('Create branch').click();
    await expect(dialog).toBeHidden();
    // The `$` makes sure that the branch opens within the same conversation and adds nothing to
    // the address.
    await expect(phone).toHaveURL(new RegExp(`/chat/${dialogId}$`));
    await expect(sara.button('Chat folders')).toContainText('خرید');
    await sara.write('نان و پنیر');
    await mina.button('Chat folders').click();
    // Only one message is written after the branch is made, so the 2 includes one that was in it
    // from the start.
    await expect(mina.folder('خرید')).toContainText('2');
    await mina.folder('All messages').click();
    await expect(mina.message('Good morning')).toBeVisible();
  });

  await test.step('AI sorts what is in no folder, and the server reads nothing of it', async () => {
    // What arrives while somebody looks at a folder goes into that one.
    await sara.button('Chat folders').click();
    await sara.folder(sara.say('All messages')).click();
    await expect(sara.message('Good morning')).toBeVisible();
    const stored: string[] = [];
    // Listens before sorting starts, or the request that stores the categories could be missed. A
    // request without a body is kept as an empty string.
    mina.page.on('request', (request) => {
      if (request.method() === 'PUT' && /ai\/categories/.test(request.url())) {
        stored.push(request.postData() ?? '');
      }
    });
    for (const text of ['The hotel costs 90 euros', 'Who pays the bill?']) await mina.write(text);
    await mina.chooseOption('Chat categories');
    await mina.button('Sort new messages').click();
    await expect(mina.page.getByText('1 new category')).toBeVisible();
    // With exactly one request stored, the look at `stored[0]` covers all of them. Neither the new
    // name nor the one typed by hand may be readable in it.
    expect(stored).toHaveLength(1);
    expect(stored[0]).not.toMatch(/Money|Weekend/);
    // A locator is looked up again at each use, so this one still works after the dialog is closed
    // and opened a second time.
    const categories = mina.dialog('Chat categories');
    await mina.button('Close').last().click();
    await mina.button('Chat folders').click();
    // Goes into a folder that lacks the message, so that choosing it under its category must lead
    // out of the folder and scroll to it.
    await mina.folder('Weekend').click();
    await expect(mina.message('Who pays the bill?')).toBeHidden();
    await mina.chooseOption('Chat categories');
    await categories.getByRole('button', { name: /Money/ }).click();
    await categories.getByRole('button', { name: 'Who pays the bill?' }).click();
    await expect(categories).toBeHidden();
    await expect(mina.message('Who pays the bill?')).toBeInViewport();
  });

  await test.step('everything shared is in one place', async () => {
    await sara.chooseOption('Shared media');
    const media = sara.dialog('Shared media');
    const photo = media.getByRole('button', { name: 'photo.jpg' });
    await expect(photo.locator('img')).toBeVisible();
    await media.getByRole('tab', { name: sara.say('Files') }).click();
    await media.getByRole('button', { name: 'packing.txt' }).click();
    await expect(sara.page.getByText('Two thermoses')).toBeVisible();
    await sara.page.keyboard.press('Escape');
    await media.getByRole('tab', { name: sara.say('Photos') }).click();
    await photo.click();
    // The thumbnail behind has the same name, so the last match is taken, which is the picture
    // opened on top.
    await expect(sara.page.getByRole('img', { name: 'photo.jpg' }).last()).toBeInViewport();
    await sara.page.keyboard.press('Escape');
    // Escape may close only the picture: the list of shared media stays open beneath it.
    await expect(media).toBeVisible();
  });
});
