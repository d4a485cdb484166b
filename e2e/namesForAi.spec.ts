/*
 * Collects what one member's page sends to the AI and advisor endpoints, and checks at the end
 * that the other people's names and a message she deleted are not in it. Four accounts join, and
 * three of them write to each other. The steps run in a row and build on each other: the first one
 * saves the aliases that the later ones expect, then empties the shared list of requests. From
 * there on the list only grows, until the last lines search it as one text.
 */
import type { Page } from '@playwright/test';
import { type Device, expect, test } from './device.ts';

/** As another device of the same account does it. */
async function saveElsewhere(page: Page, userId: number, alias: string): Promise<void> {
  // The request shares the cookies of the page's context, so it counts as her session, but the
  // app's own script has no part in it. The token from the cookie is repeated in the header.
  const cookies = await page.context().cookies();
  const { value = '' } = cookies.find(({ name }) => name === 'csrf_token') ?? {};
  const request = { data: { userId, alias }, headers: { 'X-CSRF-Token': value } };
  expect((await page.request.post('/api/chat/contacts', request)).ok()).toBe(true);
}

/**
 * Each text is awaited before the next is written, so they arrive in the order given.
 */
async function tell(writer: Device, place: string, ...texts: string[]): Promise<void> {
  await writer.open(place);
  for (const text of texts) await writer.write(text);
}

test('in a week of questions, drafts and folders, AI hears nobody’s name', async ({ join }) => {
  test.setTimeout(240_000);
  const [minas, zahras, omids, katharinas] = await Promise.all([
    join('mina'),
    join('zahra_r', 'Zahra Rahimi'),
    join('omid7', 'امید رضایی'),
    join('kat_l', 'Katharina Lindqvist'),
  ]);
  const [mina, zahra, omid] = [minas.device, zahras.device, omids.device];
  const { page } = mina;
  const sent: string[] = [];
  // Listens before the first chat is opened. The listener belongs to the page object, so it
  // outlives the reloads below.
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    // An entry is the path, a space and the body, so one string can be searched for both.
    if (/^\/api\/(?:ai|advisor)\//.test(pathname)) sent.push(`${pathname} ${request.postData()}`);
  });
  const expectSent = (path: string, words = '') =>
    expect
      .poll(() => sent.some((each) => each.startsWith(path) && each.includes(words)))
      .toBe(true);

  await mina.meet('omid7');
  const dialogId = await mina.meet('zahra_r');
  const secret = 'I am pregnant, tell nobody';
  await tell(zahra, 'mina', secret, 'The hotel costs 90 euros');
  await tell(zahra, 'mina', 'Who pays the bill, Omid7 or Zahra?');
  const group = await omid.createGroup('Trip', ['mina', 'zahra_r']);
  // The same word is a name and a common noun here: in the second text it means hope.
  await tell(omid, 'Trip', 'بلیت‌ها را با Zahra خریدم', 'امید دارم بیای');
  await tell(zahra, 'Trip', 'I bring the soup for امید رضایی');

  await test.step('people whom another device has saved, and what somebody has deleted for themselves', async () => {
    await mina.open('Trip');
    await expect(mina.message('soup')).toBeVisible();
    await saveElsewhere(page, zahras.userId, 'Mama');
    await saveElsewhere(page, katharinas.userId, 'Grandma');
    await page.reload();
    await page.goto(`/chat/${dialogId}`);
    await expect(page.getByRole('region', { name: 'Mama', exact: true })).toBeVisible();
    await mina.choose(secret, 'Delete');
    await mina.button('Delete for me').click();
    await expect(mina.message(secret)).toBeHidden();
    // Until then AI may have read of them.
    sent.length = 0;
    // Grandma is a saved contact but no member of this chat. The words to wait for come after her
    // name, so they match whatever stands in its place.
    await tell(zahra, 'mina', 'Shall we ask Grandma for the tent?');
    await expectSent('/api/advisor/analyze-action', 'for the tent');
  });

  await test.step('drafts and folders', async () => {
    await mina.button('Osmire AI').click();
    await page.getByRole('button', { name: 'Writing assistant' }).click();
    // This message is older than the emptied list, so finding it shows that earlier messages go
    // along, from the chat where the secret was deleted.
    await expectSent('/api/ai/suggest', 'The hotel');
    await mina.button('Close').last().click();
    await mina.chooseOption('Chat categories');
    await mina.button('Sort this chat').click();
    await expectSent('/api/ai/categorize', 'The hotel');
    await mina.button('Close').last().click();
  });

  await test.step('whoever comes into the open group', async () => {
    await page.goto(`/chat/${group}`);
    await expect(mina.message('soup')).toBeVisible();
    // The group stays open without a reload, so her names have to become known while the page
    // runs.
    await omid.addMember('kat_l');
    await tell(zahra, 'Trip', 'The tickets of Katharina are missing, ask Lindqvist and Mama');
    await expectSent('/api/advisor/analyze-action', 'The tickets of');
    await mina.button('Osmire AI').click();
    await page.getByRole('button', { name: 'Ask @Osmire' }).click();
    await mina.dialog('Ask Osmire').getByRole('textbox').fill('What did zahra say?');
    await page.keyboard.press('Enter');
    const answer = page.getByRole('region', { name: 'Osmire answer' });
    // The question said zahra, yet the answer shows her alias and Omid's full name, although
    // neither may be in the request.
    await expect(answer).toContainText('Mama: I bring the soup for امید رضایی');
    await mina.button('Close').last().click();
  });

  await test.step('each of their names finds people, and the answer has the one of the app', async () => {
    await page.getByText('Osmire Assistant', { exact: true }).click();
    await mina.button('Notepad').waitFor();
    await mina.button('Osmire AI').first().click();
    for (const [question, found] of [
      ['What did Mama say?', 'Mama: I bring the soup'],
      ['What did Rahimi say?', 'Mama: I bring the soup'],
      ['امید چی گفت؟', 'امید رضایی: امید دارم بیای'],
    ] as const) {
      await mina.field('Ask Osmire AI').fill(question);
      await mina.field('Ask Osmire AI').press('Enter');
      const answer = page.getByRole('article').filter({ has: mina.button('Copy') });
      await expect(answer.last()).toContainText(found);
    }
  });

  const all = sent.join('\n');
  // "I hope that you come" names nobody.
  expect(all).toContain('امید دارم بیای');
  // The harmless sentence is taken out first, because its first word is also in the pattern as a
  // name.
  expect(all.replaceAll('امید دارم بیای', '')).not.toMatch(
    /zahra|rahimi|mama|omid|امید|رضایی|katharina|lindqvist|kat_l|grandma|pregnant/i,
  );
});
