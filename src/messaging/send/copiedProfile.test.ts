/*
 * Plays one account through three runs of the app around a restored backup, and checks that its
 * six messages were sealed with six different keys. Each run gets its own tab, whose modules are
 * loaded afresh, and ends with an empty outbox before the profile is copied or put back. The
 * second run uses keys that the restored profile knows nothing about; the third starts from that
 * older state and writes before it connects. The other person then reads the whole conversation in
 * order.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import type { CurrentUser } from '@/contract/users';
import { decodeRatchetHeader } from '@/crypto/protocol/direct/envelope';
import { base64Decode } from '@/lib/bytes';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { createDirect, createGroup } from '@/testing/conversations';
import { disconnect, meetPeople, part } from '@/testing/device';
import { copyProfile } from '@/testing/disk';
import { openOtherTab } from '@/testing/otherTab';
import { actAs } from '@/testing/people';
import type { SendTarget } from './sealOutgoing';

afterEach(part);

async function openApp(user: CurrentUser) {
  const tab = openOtherTab();
  const [device, { resolveKeyState }, { sendTextMessage }, { getSocket }] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('@/crypto/identity/keyService')>('/src/crypto/identity/keyService.ts'),
    tab.load<typeof import('./sendText')>('/src/messaging/send/sendText.ts'),
    tab.load<typeof import('@/api/socket')>('/src/api/socket.ts'),
  ]);
  device.signIn(user);
  await resolveKeyState(user.id);
  // One text after the other: each has to succeed before the next begins, so the expected order is
  // fixed.
  const send = async (target: SendTarget, ...texts: string[]) => {
    for (const text of texts) expect(await sendTextMessage({ ...target, text })).toBe(true);
  };
  const close = async ({ dialogId }: SendTarget) => {
    // The outbox has to be empty first. A copy made earlier would hold a message that still waits.
    await expect.poll(() => device.pendingOutboxMessages(dialogId)).toEqual([]);
    device.disconnect();
    tab.close();
  };
  return { connect: device.connect, getSocket, send, close };
}

/** Which key sealed a message, and its number. */
function keyOf({ content }: ChatMessage): string {
  const envelope = JSON.parse(content);
  // Both parts are needed, because a number alone may come back under another key.
  if (envelope.d) return `${envelope.d} ${envelope.i}`;
  const { dh, n } = decodeRatchetHeader(base64Decode(envelope.h));
  return `${dh} ${n}`;
}

test.each([
  ['a direct conversation', createDirect],
  ['a group', createGroup],
])(
  'a restored backup uses no key of %s twice, and everybody reads on',
  {
    timeout: 60_000,
  },
  async (_, create) => {
    const [ada, bea] = await meetPeople();
    disconnect();
    const target = await create(ada, bea);
    const user = { id: ada.userId, username: ada.username } as CurrentUser;
    const before = await openApp(user);
    await before.connect();
    await before.send(target, 'one');
    await before.close(target);
    // The copy knows the key after 'one'. What 'two' and 'three' use is missing from it.
    const restore = await copyProfile();

    const lost = await openApp(user);
    await lost.connect();
    await lost.send(target, 'two', 'three');
    await lost.close(target);
    await restore();

    const after = await openApp(user);
    // As many as were sent since the backup, with the keys that it holds.
    const outage = vi.spyOn(after.getSocket(), 'connect').mockReturnThis();
    await after.send(target, 'four', 'five');
    outage.mockRestore();
    await after.connect();
    await after.send(target, 'six');
    await after.close(target);

    await actAs(bea);
    const { messages } = await getMessages(target.dialogId);
    // A single key used twice would leave five entries here.
    expect(new Set(messages.map(keyOf)).size).toBe(6);
    const { signal } = new AbortController();
    const texts: (string | null)[] = [];
    for (const message of messages) {
      // Without this copy the text has to come from the sealed content itself.
      const withoutCopy = { ...message, e2eeRecipientCopy: null };
      texts.push(await readMessageForAdvisor(withoutCopy, bea.userId, signal));
    }
    expect(texts).toEqual(['one', 'two', 'three', 'four', 'five', 'six']);
  },
);
