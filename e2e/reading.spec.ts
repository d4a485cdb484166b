/*
 * Plays whole conversations in real browsers and checks what each side sees. In the first test two
 * accounts share one conversation, and its steps build on each other: bags written early are later
 * selected, forwarded and deleted, so a step cannot be moved or run alone. A request listener set
 * before these steps gathers addresses through all of them and is judged at the very end. The
 * second test writes a long history first and then adds a device, which has to reach messages far
 * above the latest one.
 */
import type { Page } from '@playwright/test';
import { Device, expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';
import { enterNew } from './signIn.ts';

class Reader extends Device {
  /**
   * Returns as soon as the text is filled in, without waiting for results, so callers check for a
   * hit or a count themselves. The search stays open afterwards.
   */
  async search(text: string): Promise<void> {
    await this.chooseOption('Search in conversation');
    const field = this.page.getByRole('searchbox', { name: this.say('Search this conversation') });
    await field.fill(text);
  }
}

test('two people read and answer each other, one of them on a phone in Persian', async ({
  openBrowser,
  openPersianPhone,
  server,
}) => {
  test.setTimeout(180_000);
  const enter = async (username: string, page: Page, say: Say) => {
    await enterNew(server, page, username, say);
    return new Reader(page, say);
  };
  const phone = await openPersianPhone();
  // The clipboard permissions are for the copying step, which reads the clipboard back from within
  // this page.
  const desk = await openBrowser({ permissions: ['clipboard-read', 'clipboard-write'] });
  const [mina, sara] = await Promise.all([
    enter('mina', desk, inEnglish),
    enter('sara', phone, inPersian),
  ]);
  // Filled by both pages during all the steps. An address counts if "search" comes somewhere
  // before "messages" in it.
  const askedServer: string[] = [];
  for (const page of [desk, phone]) {
    page.on('request', (request) => {
      if (/search.*messages/.test(request.url())) askedServer.push(request.url());
    });
  }

  await test.step('they read, react and reply', async () => {
    await mina.meet('sara');
    await mina.write('Did the tickets arrive?');
    await phone.getByRole('button', { name: /mina/ }).first().click();
    await sara.write('بله، قطار ساعت هفت می‌رود.');
    await mina.choose('قطار ساعت هفت', 'React with ❤️');
    await expect(sara.message('قطار ساعت هفت')).toContainText('❤');
  });

  await test.step('one goes to an old message and back', async () => {
    // Forty messages push the question about the tickets out of view, so finding it in the
    // viewport later proves a jump. Bags 39 and 40 are used again further down.
    for (let bag = 1; bag <= 40; bag += 1) await mina.write(`Bag ${bag} is packed`);
    await expect(sara.message('Bag 40 is packed')).toBeInViewport();
    await sara.search('tickets');
    await expect(sara.message('Did the tickets arrive?')).toBeInViewport();
    await sara.choose('Did the tickets arrive?', 'Reply');
    // The reply was chosen while the search was open and has to survive its closing: the answer is
    // expected to carry the quoted question as a button.
    await sara.button('Close search').click();
    await sara.write('بلیت‌ها در کیف من است');
    const answer = sara.message('بلیت‌ها در کیف');
    await expect(answer).toBeInViewport();
    await answer.getByRole('button', { name: 'Did the tickets arrive?' }).click();
    // By now the question also stands as a quote in the answer, so the text can match twice;
    // `first()` takes the earlier one.
    await expect(sara.message('Did the tickets arrive?').first()).toBeInViewport();
    await sara.button('Jump to latest messages').click();
    await expect(answer).toBeInViewport();
  });

  await test.step('what one pins, the other finds', async () => {
    await mina.choose('بلیت‌ها در کیف', 'Pin');
    await expect(phone.getByText(inPersian('Pinned message'))).toBeVisible();
    await mina.button('Unpin message').click();
    await expect(phone.getByText(inPersian('Pinned message'))).toBeHidden();
  });

  await test.step('several messages are copied, and sent on to somebody else', async () => {
    await mina.choose('Bag 39', 'Select');
    // Once one message is selected, a plain click adds another to the selection.
    await mina.message('Bag 40').click();
    await mina.button('Copy').click();
    await expect(desk.getByText('Copied 2 messages')).toBeVisible();
    const copied = await desk.evaluate(() => navigator.clipboard.readText());
    expect(copied).toBe('Bag 39 is packed\nBag 40 is packed');

    // A third account joins here so that there is somebody to forward to. Meeting reza leaves the
    // conversation with sara, and going back returns to it.
    await enter('reza', await openBrowser(), inEnglish);
    await mina.meet('reza');
    await mina.write('Hello');
    await desk.goBack();
    await mina.choose('Bag 40', 'Forward');
    await desk.getByRole('dialog').getByRole('button', { name: 'reza' }).click();
    await expect(mina.message('Bag 40')).toContainText('Forwarded from mina');
    // Forwarding has led to the conversation with reza. The next step deletes in the one with
    // sara, so the desk must go back.
    await desk.goBack();
  });

  await test.step('what is deleted is found no more', async () => {
    await sara.search('Bag 40');
    // This is "1 / 1" in Persian digits. The forwarded copy of Bag 40 lies in another conversation
    // and does not count here.
    await expect(phone.getByText('۱ / ۱')).toBeVisible();
    await mina.choose('Bag 40', 'Delete');
    await mina.button('Delete for everyone').click();
    // The open search has to drop its hit without new input. The reload then repeats the search
    // from a fresh page.
    await expect(phone.getByText(inPersian('No results'))).toBeVisible();
    await phone.reload();
    await sara.search('Bag 40');
    await expect(phone.getByText(inPersian('No results'))).toBeVisible();
  });

  await test.step('a finger pulls the conversation aside, to the right in Persian too', async () => {
    // The pull starts 5 pixels from the left edge and ends at 300, in five moves, so that the page
    // sees a drag and not one leap.
    await phone.mouse.move(5, 400);
    await phone.mouse.down();
    await phone.mouse.move(300, 400, { steps: 5 });
    await phone.mouse.up();
    await expect(phone).toHaveURL(/\/chat$/);
    await phone.getByRole('link', { name: /mina/ }).click();
    await expect(sara.message('بلیت‌ها در کیف')).toBeInViewport();
  });

  // The server cannot read the messages, and must not read the search.
  expect(askedServer).toEqual([]);
});

test('on a new device, whatever was said can be found and reached', async ({ join, addDevice }) => {
  test.setTimeout(240_000);
  const mina = (await join('mina')).device;
  const sara = await join('sara');
  await mina.meet('sara');
  await mina.write('The lantern is in the shed');
  await mina.choose('lantern', 'Pin');
  await mina.write('Reza has the rope');
  await mina.write('The compass points to the sea');
  // No message is waited for on its own; the tick of the last one is the wait for them all.
  for (let bag = 1; bag <= 130; bag += 1) {
    await mina.field('Message').fill(`Bag ${bag} is packed`);
    await mina.button('Send message').click();
  }
  await expect(mina.tickOf('Bag 130 is packed')).toBeVisible();
  // The compass and 130 bags lie below this message, so the reply quotes something 131 messages
  // back.
  await mina.scrollTo('Reza has the rope');
  await mina.choose('Reza has the rope', 'Reply');
  await mina.write('Who asks him for it?');
  await sara.device.open('mina');
  await mina.react('Who asks', '❤️');

  const { page } = await addDevice(sara.account, sara.recoveryKey);
  const tablet = new Reader(page);
  // A reaction is no last message.
  await expect(tablet.listed('mina')).toContainText('Who asks him for it?');
  await tablet.open('mina');
  const answer = tablet.message('Who asks him for it?');
  // The tablet has not read the quoted message yet, so the quote is still named by the
  // placeholder.
  await answer.getByRole('button', { name: 'Encrypted message' }).click();
  await expect(tablet.message('Reza has the rope').first()).toBeInViewport();
  // The neighbour must be in view too, so the jump has to load what surrounds its target.
  await expect(tablet.message('The compass points to the sea')).toBeInViewport();
  await tablet.button('Jump to latest messages').click();
  await expect(answer).toBeInViewport();

  await tablet.search('lantern');
  await expect(page.getByText('1 / 1')).toBeVisible();
  await expect(tablet.message('The lantern is in the shed')).toBeInViewport();
  await tablet.button('Close search').click();
  await tablet.button('Jump to latest messages').click();
  await expect(answer).toBeInViewport();
  // It has been read by now.
  await page.getByRole('button', { name: 'The lantern is in the shed' }).click();
  await expect(tablet.message('The lantern is in the shed')).toBeInViewport();
});
