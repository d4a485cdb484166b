/*
 * Plays two people in two browsers through the things they can do together: a blind agreement, a
 * shared memory and messages that open on a condition. Each step acts on one side and looks for
 * the result on the other, mostly without a reload, so it also covers what travels between them.
 * The steps of a test run in order in one conversation and build on the state that the earlier
 * ones leave, such as closed dialogs. The first test also keeps what is sent to `/api/together`
 * and searches it for words that must not be readable there.
 */
import type { Page } from '@playwright/test';
import { Device, expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';
import { enterNew } from './signIn.ts';

/** Somebody who does things together with another person, with the buttons of the app. */
class Partner extends Device {
  /** Its label ends with the currency. */
  budget = () => this.page.getByRole('textbox', { name: this.say('My maximum budget') });
  /**
   * Takes the card furthest down when there are several of a kind: the second test sends three
   * conditional messages into one conversation.
   */
  card = (kind: string) =>
    this.messages
      .getByRole('button')
      .filter({ hasText: this.say(kind) })
      .last();

  /**
   * Waits until no dialog is left, so that the next click cannot meet one that is still closing.
   */
  async close(): Promise<void> {
    await this.button('Close').click();
    await expect(this.page.getByRole('dialog')).toBeHidden();
  }
}

test('two people agree, remember and wait together, one on a phone in Persian', async ({
  openBrowser,
  openPersianPhone,
  server,
}) => {
  test.setTimeout(180_000);
  const enter = async (username: string, page: Page, say: Say) => {
    const userId = await enterNew(server, page, username, say);
    return { userId, partner: new Partner(page, say) };
  };
  const phone = await openPersianPhone();
  const desk = await openBrowser();
  const [{ userId: minaId, partner: mina }, { userId: saraId, partner: sara }] = await Promise.all([
    enter('mina', desk, inEnglish),
    enter('sara', phone, inPersian),
  ]);
  // Filled by both browsers from before the first step, because the check at the end looks through
  // the bodies of the whole test. A request without a body counts as an empty text.
  const sent: string[] = [];
  for (const page of [desk, phone]) {
    page.on('request', (request) => {
      if (request.url().includes('/api/together')) sent.push(request.postData() ?? '');
    });
  }
  await server.addConversation({ type: 'direct', userIds: [minaId, saraId] });
  await desk.getByRole('link', { name: /sara/ }).click();
  await phone.getByRole('link', { name: /mina/ }).click();

  await test.step('a blind agreement is made once, though its answer was lost', async () => {
    await mina.button('Together in this chat').click();
    await desk.getByRole('menuitem', { name: 'Blind agreement' }).click();
    await mina.button('Create').click();
    await mina.field('What are we deciding?').fill('Where on Friday?');
    await mina.field('Option 1').fill('The lake');
    await mina.field('Option 2').fill('The opera');
    await mina.field('Cost per person').last().fill('90');
    // Set just before the press, so that the POST which creates the agreement is the one that
    // loses its answer.
    await server.breakOn({
      path: '/api/together',
      method: 'POST',
      kind: 'lose-answer',
      times: 1,
    });
    await mina.button('Invite private answers').click();
    await expect(mina.button('Submit my private answer')).toBeVisible();
    await mina.button('Back to this chat’s collection').click();
    // If trying again had created a second agreement, the question would stand in the collection
    // twice.
    await expect(mina.dialog('Blind agreement').getByText('Where on Friday?')).toHaveCount(1);
    // Returns from the collection to the agreement, where her own answer is still to be given.
    await desk.goBack();
    // Her 100 would cover the opera at 90, but Sara's 20 below does not. The lake, for which no
    // cost was entered, is what suits both.
    await mina.budget().fill('100');
    await mina.button('Submit my private answer').click();
    await expect(mina.button('Update my private answer')).toBeVisible();

    await sara.card('Blind agreement').click();
    // Her keyboard has Persian digits.
    await sara.budget().fill('۲۰');
    await sara.button('Submit my private answer').click();
    await expect(
      sara.dialog('Blind agreement').getByText(sara.say('These options work for everyone')),
    ).toBeVisible();
    await expect(sara.dialog('Blind agreement').getByText('The opera')).toBeHidden();
    await sara.close();
    await mina.close();
    // Read from the card in Mina's conversation: the result has to reach her though she has not
    // opened the agreement again.
    await expect(mina.card('Blind agreement')).toContainText('The lake');
    await expect(mina.card('Blind agreement')).not.toContainText('The opera');
  });

  await test.step('a message becomes a memory once both have approved it', async () => {
    await sara.write('قول می‌دهم کلید ویلا را بیاورم');
    await mina.button('Add to shared memory?').click();
    await mina.field('Memory title').fill('The key of the villa');
    await mina.button('Approve and propose this memory').click();
    await expect(mina.dialog('Shared memory').getByText('You approved')).toBeVisible();
    await mina.close();

    await sara.card('Shared memory').click();
    await expect(sara.dialog('Shared memory').getByText('کلید ویلا')).toBeVisible();
    await sara.button('Approve shared memory').click();
    await expect(
      sara.dialog('Shared memory').getByText(sara.say('Approved by both people')),
    ).toBeVisible();
    await sara.button('Back to this chat’s collection').click();
    const question = phone.getByPlaceholder(sara.say('Ask or search our approved memories…'));
    // Has one word in common with the message, the villa, and none of the others, so a search for
    // the whole question as it stands would find nothing.
    await question.fill('ویلا کجا بود؟');
    await expect(sara.dialog('Shared memory').getByText('قول می‌دهم')).toBeVisible();
    // A train, which neither the message nor the title mentions.
    await question.fill('قطار');
    await expect(phone.getByText(sara.say('No results'))).toBeVisible();
    await sara.close();
  });

  await test.step('a locked message opens when its writer says so', async () => {
    await sara.button('Attach').click();
    await sara.button('Conditional message').click();
    const words = sara.field('Words for the right moment');
    await words.fill('تولدت مبارک');
    // A time that has passed must be refused. The form keeps its words, which then go out under
    // another rule.
    await sara.page.getByLabel(sara.say('Date and time')).fill('2020-01-01T09:00');
    await sara.button('Send a truly locked message').click();
    await expect(phone.getByText(sara.say('Choose a future date and time.'))).toBeVisible();
    await phone.getByLabel(sara.say('Unlock when')).selectOption('manual');
    await sara.button('Send a truly locked message').click();
    // Who wrote it can read it.
    await expect(sara.dialog('Conditional message').getByText('تولدت مبارک')).toBeVisible();

    await mina.card('Conditional message').click();
    const page = mina.dialog('Conditional message');
    await expect(page.getByText('After the sender’s approval')).toBeVisible();
    // The same open dialog has to go from locked to readable when Sara releases the key, without
    // being opened again.
    await expect(page.getByText('تولدت مبارک')).toBeHidden();
    await sara.button('Approve and release the key').click();
    await expect(page.getByText('تولدت مبارک')).toBeVisible();
  });

  // Taken from the message behind the memory, from its title and from the locked message. The loop
  // stands after the steps, when `sent` holds what they caused.
  for (const secret of ['ویلا', 'villa', 'مبارک']) {
    expect(sent.filter((body) => body.includes(secret))).toEqual([]);
  }
});

// Its steps take the same course: `lock` fills in the words and the rule, the step adds what that
// rule needs, `send` shows the message to Sara while it is closed, and `read` expects the words
// once the condition is met.
test('locked messages open at a place, after a poll and after a task', async ({ join }) => {
  test.setTimeout(180_000);
  const [first, second] = await Promise.all([join('mina'), join('sara')]);
  const [desk, phone] = [first.device.page, second.device.page];
  const [mina, sara] = [new Partner(desk), new Partner(phone)];
  const dialogId = await mina.meet('sara');
  await phone.setViewportSize({ width: 390, height: 844 });
  const lake = { latitude: 35.7, longitude: 51.4, accuracy: 10 };
  await desk.context().grantPermissions(['geolocation']);
  await desk.context().setGeolocation(lake);
  await phone.context().grantPermissions(['geolocation']);
  // A tenth of a degree further north, some eleven kilometres from the lake, so her first check of
  // arrival has to fail.
  await phone.context().setGeolocation({ ...lake, latitude: 35.8 });
  await phone.goto(`/chat/${dialogId}`);

  const lock = async (words: string, rule: string) => {
    await mina.button('Attach').click();
    await mina.button('Conditional message').click();
    await mina.field('Words for the right moment').fill(words);
    await desk.getByLabel('Unlock when').selectOption(rule);
  };
  // Leaves the dialog open on Sara's side and still waiting. What the step does next must open the
  // message there.
  const send = async () => {
    await mina.button('Send a truly locked message').click();
    await expect(mina.button('Cancel this item')).toBeVisible();
    await mina.close();
    await sara.card('Conditional message').click();
    await expect(sara.dialog('Conditional message').getByText('Waiting, safely')).toBeVisible();
  };
  const read = async (words: string) => {
    await expect(sara.dialog('Conditional message').getByText(words)).toBeVisible();
    await sara.close();
  };

  await test.step('at a place', async () => {
    await lock('Look behind you', 'location');
    await mina.field('Place name').fill('The lake');
    await mina.button('Use my current location as the place').click();
    await expect(mina.field('Latitude')).toHaveValue('35.7');
    await send();
    const notThere = phone.getByText('You are not inside the arrival area yet');
    await sara.button('Check my arrival').click();
    await expect(notThere).toBeVisible();
    // Now exactly at the lake. The place is not checked until she presses the button again.
    await phone.context().setGeolocation(lake);
    await sara.button('Check my arrival').click();
    await expect(sara.dialog('Conditional message').getByText('Look behind you')).toBeVisible();
    await expect(notThere).toBeHidden();
    await sara.close();
  });

  await test.step('when a poll closes', async () => {
    await mina.button('Attach').click();
    await mina.button('Poll').click();
    await mina.field('Question').fill('Which film?');
    await desk.getByLabel('Choice 1', { exact: true }).fill('The old one');
    await desk.getByLabel('Choice 2', { exact: true }).fill('The new one');
    await mina.button('Send poll').click();
    await expect(phone.getByRole('region', { name: /Which film/ })).toBeVisible();
    await lock('I have the tickets', 'poll');
    await desk.getByLabel('Poll in this chat').selectOption({ label: 'Which film?' });
    await send();
    await mina.button('Close voting').click();
    await read('I have the tickets');
    await expect(phone.getByText('Choose one option')).toBeHidden();
  });

  await test.step('when a task is done', async () => {
    await mina.button('Attach').click();
    await mina.button('Board').click();
    await desk.getByRole('tab', { name: 'New board' }).click();
    await mina.field('Board name').fill('Packing list');
    await mina.button('Create and share').click();
    // A locator searches anew at each use, so this one still finds the link after the page has
    // been to the board and back.
    const board = desk.getByRole('log').getByRole('link', { name: /Packing list/ });
    await board.click();
    await mina.button('Add a card').first().click();
    await mina.field('Card title').fill('Tent');
    await mina.field('Card title').press('Enter');
    await expect(mina.button('Complete Tent')).toBeVisible();
    // The link led to the board, but `lock` needs the buttons of the conversation.
    await desk.goto(`/chat/${dialogId}`);
    await lock('Now we can go', 'board');
    await desk.getByLabel('Shared board').selectOption({ label: 'Packing list' });
    await desk.getByLabel('Board task').selectOption({ label: 'Tent' });
    await send();
    await expect(phone.getByText('When this task is complete: Tent')).toBeVisible();
    await board.click();
    await mina.button('Complete Tent').click();
    await read('Now we can go');
  });
});
