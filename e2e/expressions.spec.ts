/*
 * Tests what two people can send besides words: emoji, stickers, GIFs, gifts and packs made from
 * own files. Talker adds the picker and the newest message to Device, so a check can ask each side
 * what it sees. The steps of a test build on each other, since each looks at the last message and
 * finds the picker as the step before left it.
 */
import { readFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import { Device, expect, test } from './device.ts';
import { inPersian } from './language.ts';

/** Somebody in an open conversation, with the picker beside the field. */
class Talker extends Device {
  /**
   * These initialisers run after the constructor of Device, so `page`, `say` and `messages` are
   * already set. The locators are not bound to one element: `latest` and `art` move on with each
   * new message.
   */
  readonly words = this.field('Message');
  readonly search = this.page.getByLabel(this.say('Search feelings, emoji and packs'));
  readonly latest = this.messages.last();
  /** The sticker, GIF, gift or large emoji that came last. */
  readonly art = this.latest.locator('.expression-media');

  async openPicker(tab: 'Emoji' | 'Stickers' | 'GIFs' | 'Gifts'): Promise<void> {
    // The opener also closes, so it is pressed only while the picker is not open. Its own state is
    // asked because the picker's visibility can mislead.
    const opener = this.button('Emoji, stickers, GIFs and gifts');
    // One that has been closed may still be seen on its way out.
    if ((await opener.getAttribute('aria-expanded')) !== 'true') await opener.click();
    await this.page.getByRole('tab', { name: this.say(tab), exact: true }).click();
  }
}

test('two people send each other large emoji, stickers, GIFs and gifts, one of them without motion', async ({
  join,
}) => {
  test.setTimeout(180_000);
  // Two accounts in two browser contexts do not depend on each other, so they can be made at the
  // same time.
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const dialogId = await mina.device.meet('sara');
  const [desk, phone] = [mina.device.page, sara.device.page];
  // Browsers open with reduced motion. Only the desk is changed, which is why the same message
  // later has `data-playing` "true" there and "false" on the phone.
  await desk.emulateMedia({ reducedMotion: 'no-preference' });
  await phone.setViewportSize({ width: 390, height: 844 });
  // The page is already loaded, so the stored language shows only after the `goto` below.
  await phone.evaluate(() => localStorage.setItem('osmire.language', 'fa'));
  await phone.goto(`/chat/${dialogId}`);
  const her = new Talker(desk);
  const friend = new Talker(phone, inPersian);

  await test.step('an emoji is found and put in by keyboard, and remembered', async () => {
    await her.button('Emoji, stickers, GIFs and gifts').press('Enter');
    await expect(her.search).toBeFocused();
    // Searching goes by meaning: "coffee" has to offer the emoji named "hot beverage", and
    // "celebration" the "party popper".
    await her.search.fill('coffee');
    await her.button('Choose {0}', 'hot beverage').press('Enter');
    await her.search.fill('celebration');
    await her.button('Choose {0}', 'party popper').press('Enter');
    await her.search.press('Escape');
    await expect(her.search).toBeHidden();
    // Both emoji are in the field in the order chosen, so the second did not replace the first and
    // closing the picker kept them.
    await expect(her.words).toHaveValue('☕🎉');
    await her.words.press('Control+Enter');
    await expect(her.art).toHaveAttribute('data-playing', 'true');
    await expect(friend.art).toHaveAttribute('data-playing', 'false');

    await friend.openPicker('Emoji');
    // The choice has to change the emoji itself: the one clicked below is the waving hand in that
    // skin tone.
    await friend.page.getByLabel(inPersian('Skin tone')).selectOption('3');
    await friend.search.fill('دست تکان');
    await friend.page.locator('[data-emoji="👋🏽"]').click();
    await friend.button('Close picker').click();
    // Opened anew, without a search, the picker has to begin with the emoji used last.
    await friend.openPicker('Emoji');
    await expect(friend.page.locator('[data-emoji]').first()).toHaveText('👋🏽');
    await friend.button('Close picker').click();
    await friend.button('Send message').click();
    await expect(her.latest).toContainText('👋🏽');
    // Fully transparent: a large emoji stands without a bubble behind it.
    await expect(her.latest.locator('.bubble')).toHaveCSS('background-color', 'rgba(0, 0, 0, 0)');
    await expect(her.page.getByRole('button', { name: 'Unread', exact: true })).toBeVisible();
  });

  await test.step('a sticker plays for one and stands still for the other', async () => {
    await her.openPicker('Stickers');
    await her.button('Send {0}', 'Party').click();
    await expect(her.page.getByText('Sent', { exact: true })).toBeVisible();
    // The picture is awaited first, so that the state of motion is read from the sticker and not
    // from the message before it.
    await expect(friend.art.getByRole('img')).toBeVisible();
    await expect(friend.art).toHaveAttribute('data-playing', 'false');
    await expect(her.art).toHaveAttribute('data-playing', 'true');
  });

  await test.step('a GIF answers it, and both see what was answered', async () => {
    // With an empty text the newest message is chosen, which is the sticker just received.
    await friend.choose('', 'Reply');
    const answered = `${inPersian('Sticker')} 🥳`;
    await expect(friend.page.getByText(answered, { exact: true })).toBeVisible();
    await friend.openPicker('GIFs');
    await friend.page.getByTitle('صورت با اشک شادی').click();
    // The quoted sticker is named in the language of whoever reads it: in English here, in Persian
    // on the phone.
    await expect(her.latest.getByRole('button', { name: 'Sticker 🥳' })).toBeVisible();
    await expect(her.art).toHaveAttribute('data-playing', 'true');
    await expect(friend.latest.getByRole('button', { name: answered })).toBeVisible();
    await friend.button('Close picker').click();
  });

  await test.step('a gift is looked at before it goes, and unpacked', async () => {
    await her.openPicker('Gifts');
    await her.button('Send {0}', 'Rose').click();
    // Choosing the gift in the picker does not send it yet. This second press does.
    await her.button('Send gift').click();
    // Fits only a gift that is still closed. Once it is opened the locator finds nothing, so the
    // check after the click looks at `art` instead.
    const gift = friend.latest.getByRole('button', { expanded: false });
    await expect(gift).toContainText(inPersian('Open gift'));
    await gift.click();
    await expect(friend.art.getByRole('img')).toBeVisible();
  });

  await test.step('any emoji is a reaction', async () => {
    // Asked for without a text, so the menu belongs to the newest message, the gift.
    await (await friend.openMenu()).getByRole('button', { name: inPersian('More emoji') }).click();
    await friend.page.getByLabel(inPersian('Search emoji')).fill('bouquet');
    await friend.page.locator('[data-emoji="💐"]').click();
    await expect(her.latest).toContainText('💐');
  });
});

test('own files become a pack, and what is sent of it stays with the other side', async ({
  join,
}) => {
  test.setTimeout(180_000);
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const dialogId = await mina.device.meet('sara');
  const [desk, other] = [mina.device.page, sara.device.page];
  // The receiving side has to allow motion too, or `data-playing` could not become "true" at the
  // end.
  await other.emulateMedia({ reducedMotion: 'no-preference' });
  await other.goto(`/chat/${dialogId}`);
  const her = new Talker(desk);
  const friend = new Talker(other);

  // Two buttons have the same name: the first opens the file chooser, the one in the dialog
  // confirms. The wait for the chooser starts before the click, so the event is not missed.
  const add = async (name: string, mimeType: string, buffer: Buffer) => {
    const chooser = desk.waitForEvent('filechooser');
    await her.button('Add pack').first().click();
    await (await chooser).setFiles({ name, mimeType, buffer });
    await desk.getByRole('dialog').getByRole('button', { name: 'Add pack' }).click();
  };
  await her.openPicker('Stickers');

  await test.step('damaged and hostile files are refused with the reason', async () => {
    // Begins like a GIF but holds no picture, so it has to be refused for its content although
    // name and type fit.
    await add('broken.gif', 'image/gif', Buffer.from('GIF89a and then nothing'));
    await expect(
      desk.getByText('The file is damaged, or this browser cannot show it.'),
    ).toBeVisible();
    const spy = { v: '5', w: 9, h: 9, fr: 9, ip: 0, op: 9, layers: [] };
    // The animation names a font at an outside address. Showing it would make the reader's browser
    // fetch something from there, so the file has to be refused.
    const fonts = { list: [{ fPath: 'https://elsewhere.example/a.css', origin: 3 }] };
    // A .tgs file is a gzipped JSON animation. The type is left empty, so only the name and the
    // content tell what it is.
    await add('spy.tgs', '', gzipSync(JSON.stringify({ ...spy, fonts })));
    await expect(
      desk.getByText('Only self-contained vector animations are supported'),
    ).toBeVisible();
  });

  await test.step('one is sent, and plays on after its pack is gone', async () => {
    // A GIF that the app itself ships, so the file is known to be readable.
    const wave = new URL('../public/expressions/gifs/1f44b.gif', import.meta.url);
    await add('Our wave.gif', 'image/gif', readFileSync(wave));
    // The pack's name comes from the file: "Our wave.gif" becomes "Our wave".
    await her.button('Send {0}', 'Our wave').first().click();
    await expect(friend.art.getByRole('img', { name: 'Our wave' })).toBeVisible();
    // Deleted only after the other side has shown the picture, so it had arrived while the pack
    // was still there.
    await her.button('Delete {0}', 'Our wave').click();
    await desk.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).click();
    await expect(her.button('Send {0}', 'Our wave')).toHaveCount(0);
    // Loading anew drops what the page held in memory, so the picture must come from what the
    // other side has kept.
    await other.reload();
    await expect(friend.art).toHaveAttribute('data-playing', 'true');
    await expect(friend.art.getByRole('img', { name: 'Our wave' })).toBeVisible();
  });
});
