import { quietClip } from '../src/testing/quietClip.ts';
import { expect, test } from './device.ts';
import { keepRecoveryKey, signIn } from './signIn.ts';

test('interests found in one’s own messages become stories to hear, keep and send on', async ({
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
  /** All that leaves the phone. */
  const sent: string[] = [];
  page.on('request', (request) =>
    sent.push(`${decodeURIComponent(request.url())} ${request.postData() ?? ''}`),
  );
  page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => sent.push(payload.toString())),
  );
  const explored = () => sent.filter((line) => line.includes('/api/explore'));
  const press = (name: string | RegExp) =>
    page.getByRole('button', { name, exact: true }).last().click();

  await signIn(page, account);
  await keepRecoveryKey(page);
  await page.request.post('/api/_control/explore', {
    headers: {
      'X-CSRF-Token':
        (await page.context().cookies()).find(({ name }) => name === 'csrf_token')?.value ?? '',
    },
    data: { clip: quietClip(20) },
  });
  await press('New conversation');
  await page.getByPlaceholder('Search people and bots').fill('omid');
  await page.getByRole('button', { name: '@omid' }).click();
  for (const text of ['Parvaneh plays the guitar', 'My guitar is at Parvaneh’s']) {
    await page.getByRole('textbox', { name: 'Message', exact: true }).fill(text);
    await press('Send message');
    await expect(page.getByRole('article').filter({ hasText: text })).toBeVisible();
  }

  await page.goto('/chat/explore');
  await press('Auto-generate interests from chats');
  await expect(page.getByRole('button', { name: 'Music', exact: true })).toBeVisible();
  const beforeConsent = explored().filter((line) => !line.includes('/references'));
  expect([beforeConsent, sent.filter((line) => line.includes('Music'))]).toEqual([[], []]);
  await press('Show these topics in Explore');

  const story = page.getByRole('article').first();
  await expect(story).toBeVisible();
  expect(explored().some((line) => line.includes('topics=Music'))).toBe(true);
  await story.getByRole('button', { name: 'Read aloud' }).click();
  await expect(story.getByText('Reading this story')).toBeVisible();
  await story.getByRole('button', { name: 'Stop' }).click();
  const like = story.getByRole('button', { name: 'Like' });
  await like.click();
  await expect(like).toHaveAttribute('aria-pressed', 'true');
  const save = story.getByRole('button', { name: 'Save' });
  await save.click();
  await expect(save).toHaveAttribute('aria-pressed', 'true');

  const title = await story.getByRole('heading').innerText();
  await story.getByRole('button', { name: 'Share' }).click();
  const share = page.getByRole('dialog', { name: 'Share Explore Story' });
  await share.getByRole('button', { name: /^omid/ }).click();
  await expect(share).toBeHidden();
  await friend.getByRole('link', { name: /mina/ }).click();
  await expect(friend.getByRole('article').filter({ hasText: title })).toBeVisible();
  expect(sent.filter((line) => /parvaneh|guitar/i.test(line))).toEqual([]);
});
