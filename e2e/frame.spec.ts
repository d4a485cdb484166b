import { keepRecoveryKey, signIn } from './signIn.ts';
import { expect, test } from './world.ts';

test('the page tells of messages and of a lost connection, and catches up by itself', async ({
  page,
  context,
  server,
}) => {
  const password = 'open sesame 12';
  await server.addAccount({ username: 'bea', password, displayName: 'Bea' });
  await server.addAccount({ username: 'ada', password });
  const [bea, ada] = [1, 2];
  const dialogId = await server.addConversation({ type: 'channel', userIds: [bea, ada] });
  const write = (content: string) =>
    server.addMessages({ dialogId, senderId: bea, messages: [{ content }] });
  const cursor = () =>
    page.evaluate((id) => Number(localStorage.getItem(`osmire.sync.cursor.v1.${id}`)), ada);
  await signIn(page, { username: 'ada', password });
  await keepRecoveryKey(page);

  await write('Good morning');
  await page.getByRole('button', { name: 'Open Bea: Good morning' }).click();
  await expect(page).toHaveURL(`/chat/${dialogId}`);

  await context.setOffline(true);
  await server.dropSockets();
  await expect(page.getByText('No internet connection')).toBeVisible();
  const before = await cursor();
  await write('Are you there?');
  await context.setOffline(false);
  await expect(page.getByText('Back online')).toBeVisible();
  await expect.poll(cursor).toBeGreaterThan(before);
});
