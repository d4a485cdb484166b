import { afterEach, expect, test, vi } from 'vitest';
import { getSocket } from '@/api/socket';
import { healPeerIdentityChange } from '@/crypto/direct/identityChange';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { sendTextMessage } from '@/messaging/send/sendText';
import { useMessageStore } from '@/messaging/store/messageStore';
import { createDirect } from '@/testing/conversations';
import { connect, disconnect, meetPeople, part, pendingOutboxMessages } from '@/testing/device';
import { actAs, publishIdentity } from '@/testing/people';
import { retryOutboxItem } from './outbox';

afterEach(part);

test('what waited while a contact got new keys waits for the approval, and arrives readable', async () => {
  const [ada, bea] = await meetPeople();
  const target = await createDirect(ada, bea);
  const { dialogId } = target;
  const onServer = async () => (await getMessages(dialogId)).messages;
  const shown = () =>
    useMessageStore.getState().byDialog[dialogId]?.items.map((row) => row._status);
  await sendTextMessage({ ...target, text: 'one' });
  await expect.poll(async () => (await onServer()).length).toBe(1);
  disconnect();
  const outage = vi.spyOn(getSocket(), 'connect').mockReturnThis();
  await sendTextMessage({ ...target, text: 'two' });
  await sendTextMessage({ ...target, text: 'three' });
  outage.mockRestore();
  await actAs(bea);
  const renewed = { ...bea, ...(await publishIdentity(bea.userId, 100)) };
  await actAs(ada);

  await connect();
  await expect.poll(shown).toEqual(['sent', 'failed', 'failed']);
  expect(await onServer()).toHaveLength(1);
  const approval = { approval: 'user-confirmed' as const };
  expect(await healPeerIdentityChange(ada.identity, ada.userId, bea.userId, 'Bea', approval)).toBe(
    'healed',
  );
  for (const { _tempId = '' } of await pendingOutboxMessages(dialogId)) {
    await retryOutboxItem(_tempId);
  }
  await expect.poll(shown).toEqual(['sent', 'sent', 'sent']);

  disconnect();
  await actAs(renewed);
  const { signal } = new AbortController();
  const texts: (string | null)[] = [];
  for (const message of (await onServer()).slice(1)) {
    texts.push(await readMessageForAdvisor(message, bea.userId, signal));
  }
  expect(texts).toEqual(['two', 'three']);
});
