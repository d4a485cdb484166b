/*
 * Tests Explore from a person's own messages to a story shared with a friend, once in English and
 * once in Persian. Everything the page sends is recorded from before its first load. The recording
 * is then searched twice: before consent no topic may have left, and at the end none of the words
 * from the messages may be in it.
 */
import { exploreLabelTexts } from '../src/explore/labels.ts';
import { quietClip } from '../src/testing/quietClip.ts';
import { expect, test } from './device.ts';
import { inEnglish, inPersian } from './language.ts';
import { fillSignIn, keepRecoveryKey } from './signIn.ts';

const people = [
  {
    language: 'en',
    say: inEnglish,
    messages: ['Parvaneh plays the guitar', 'My guitar is at Parvaneh’s'],
    interest: 'Music',
  },
  {
    language: 'fa',
    say: inPersian,
    messages: ['پروانه گیتار می‌زند', 'گیتار من پیش پروانه است'],
    interest: 'موسیقی',
  },
] as const;

// Makes one test for each language. Its labels, messages and interest belong together, as the
// interest has to be found in exactly these messages.
for (const { language, say, messages, interest } of people) {
  const labels = exploreLabelTexts[language];

  test(`interests found in one’s own messages become stories to hear, keep and send on (${language})`, async ({
    join,
    openBrowser,
    server,
  }) => {
    test.setTimeout(180_000);
    const friend = (await join('omid')).device.page;
    const account = { username: 'mina', password: 'mina keeps this' };
    await server.addAccount(account);
    const page = await openBrowser({
      viewport: { width: 390, height: 844 },
      hasTouch: true,
      isMobile: true,
    });
    await page.addInitScript((own) => localStorage.setItem('osmire.language', own), language);
    /** All that leaves the phone. */
    const sent: string[] = [];
    // Addresses are decoded, since Persian words in them are percent-encoded and a search for them
    // would find nothing.
    page.on('request', (request) =>
      sent.push(`${decodeURIComponent(request.url())} ${request.postData() ?? ''}`),
    );
    // Messages can leave by socket as well, and such frames do not show up as requests. Both
    // listeners have to be set before `goto`, or the first traffic would be missed.
    page.on('websocket', (socket) =>
      socket.on('framesent', ({ payload }) => sent.push(payload.toString())),
    );
    const explored = () => sent.filter((line) => line.includes('/api/explore'));
    // `last` picks one where several buttons have the same name, as a click on more than one is
    // refused.
    const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();

    await page.goto('/login');
    await fillSignIn(page, account.username, account.password, say);
    await keepRecoveryKey(page, say);
    // `page.request` shares the cookies of the page but does not raise its "request" event, so
    // this setup stays out of `sent`. The token is read from the cookie and repeated in the
    // header.
    await page.request.post('/api/_control/explore', {
      headers: {
        'X-CSRF-Token':
          (await page.context().cookies()).find(({ name }) => name === 'csrf_token')?.value ?? '',
      },
      data: { clip: quietClip(20) },
    });
    await press(say('New conversation'));
    await page.getByPlaceholder(say('Search people and bots')).fill('omid');
    await page.getByRole('button', { name: '@omid' }).click();
    for (const text of messages) {
      await page.getByRole('textbox', { name: say('Message'), exact: true }).fill(text);
      await press(say('Send message'));
      // Each message has to stand in the conversation before the next is typed into the same
      // field.
      await expect(page.getByRole('article').filter({ hasText: text })).toBeVisible();
    }
    // What has not left yet would be a draft again after the page is loaded anew.
    await expect(friend.getByRole('link', { name: /mina/ })).toContainText(messages[1]);

    await page.goto('/chat/explore');
    await press(labels.autoGenerate);
    await expect(page.getByRole('button', { name: interest, exact: true })).toBeVisible();
    // Fetching references is allowed before consent, so these requests are left out. Any other
    // call to Explore counts.
    const beforeConsent = explored().filter((line) => !line.includes('/references'));
    // Compared as a pair, so a failure prints the lines that left too early. The second list
    // covers all traffic, not only that of Explore.
    expect([beforeConsent, sent.filter((line) => line.includes(interest))]).toEqual([[], []]);
    await press(say('Show these topics in Explore'));

    const story = page.getByRole('article').first();
    await expect(story).toBeVisible();
    // The counterpart of the check before consent: now the chosen topic does go out, and by its
    // name.
    expect(explored().some((line) => line.includes(`topics=${interest}`))).toBe(true);
    await story.getByRole('button', { name: labels.speak }).click();
    await expect(story.getByText(say('Reading this story'))).toBeVisible();
    await story.getByRole('button', { name: say('Stop'), exact: true }).click();
    const like = story.getByRole('button', { name: labels.like });
    await like.click();
    await expect(like).toHaveAttribute('aria-pressed', 'true');
    const save = story.getByRole('button', { name: labels.save });
    await save.click();
    await expect(save).toHaveAttribute('aria-pressed', 'true');

    // The title is kept to recognise the same story in the friend's conversation.
    const title = await story.getByRole('heading').innerText();
    await story.getByRole('button', { name: labels.share }).click();
    const share = page.getByRole('dialog', { name: say('Share Explore Story') });
    await share.getByRole('button', { name: /^omid/ }).click();
    await expect(share).toBeHidden();
    await friend.getByRole('link', { name: /mina/ }).click();
    await expect(friend.getByRole('article').filter({ hasText: title })).toBeVisible();
    // In the conversation AI is asked for reminders, to which this account has agreed.
    const found = sent.filter((line) => !line.includes('/api/advisor/analyze-action'));
    // Looks for the names and the instrument in both languages. The general interest may leave
    // after consent, but not the words that it was found in.
    expect(found.filter((line) => /parvaneh|guitar|پروانه|گیتار/i.test(line))).toEqual([]);
  });
}
