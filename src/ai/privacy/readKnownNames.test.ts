/*
 * Runs the readers of names against a test server and checks which words of a text they find, and
 * when they ask the server at all. Both tests register other people first, then sign in a new
 * account, build its conversations and clear the query cache, so that the first reading has to
 * fetch. Later readings lean on what that one left in the cache and on the message store, so the
 * order of the steps counts.
 */
import { expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { setAppSecret } from '@/crypto/vault/appSecrets';
import { addGroupMember } from '@/messaging/api/groups';
import { saveContact } from '@/messaging/api/people';
import { useMessageStore } from '@/messaging/store/messageStore';
import { createTestDialog, createTestGroup } from '@/testing/conversations';
import { testMessage } from '@/testing/messages';
import { requestLog } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ADVISOR_RECORD } from './listedNames';
import { readKnownNames, readNameFinder } from './readKnownNames';

test('AI hears nothing of people, wherever somebody knows them from', async () => {
  const friend = await registerTestAccount({ displayName: 'Tom Berg' });
  const contact = await registerTestAccount({ displayName: 'Dr. Lind' });
  const member = await registerTestAccount({ displayName: 'سارا احمدی' });
  const { id: me } = await signInNewAccount();
  const direct = await createTestDialog(me, friend.id);
  const group = await createTestGroup([me, member.id], 'Family');
  await createTestGroup([me], 'Lena’s wedding');
  await saveContact({ userId: contact.id, alias: 'Grandpa' });
  // The advisor's list begins with all titles of conversations.
  const entities = 'Family\nLena’s wedding\nBlue Pearl، Nordlicht\nX1';
  await setAppSecret(me, ADVISOR_RECORD, JSON.stringify({ entities }));
  queryClient.clear();

  const findNames = await readNameFinder([group]);
  const text = `Tom, grandpa, ${contact.username}, سارا and the family sail on Blue Pearl to Nordlicht with X1, after Lena’s wedding`;
  // The text says "family" too, but that is an everyday title, which readNameFinder drops; "Lena’s
  // wedding" is none and stays. One word of a name is enough, as "Tom" for "Tom Berg", and case
  // does not matter, as "grandpa" for the alias "Grandpa".
  expect(findNames(text).map(({ start, end }) => text.slice(start, end))).toEqual([
    'Tom',
    'grandpa',
    contact.username,
    'سارا',
    'Blue Pearl',
    'Nordlicht',
    'X1',
    'Lena’s wedding',
  ]);
  const other = await createTestGroup([me, member.id]);
  // Olaf is no contact, and nothing here adds him to a group: the message put into the store is
  // what makes his name known.
  const sender = { username: 'olaf_9', displayName: 'Olaf', avatarUrl: null, publicKey: null };
  const message = testMessage({
    id: 1,
    dialogId: other,
    sender: { ...sender, platformRole: 'user' },
  });
  useMessageStore
    .getState()
    .setInitial(other, { messages: [message], hasMore: false, nextBeforeId: null });
  requestLog.length = 0;
  // Two ids make readNames take rosters from the cache instead of fetching them. سارا comes from
  // the roster that the first reading left there, Olaf from the store.
  const findInMany = await readNameFinder([group, other]);
  expect(findInMany('Olaf and سارا')).toHaveLength(2);
  // Both are known from other conversations alone.
  const findAnywhere = await readNameFinder([direct]);
  expect(findAnywhere('Olaf and سارا')).toHaveLength(2);
  const { acquaintances } = await readKnownNames([]);
  expect(acquaintances).toEqual(expect.arrayContaining(['Olaf', 'سارا احمدی']));
  // Covers all three readings since the log was emptied.
  expect(requestLog).toEqual([]);

  await controlServer({
    fault: { path: '/api/chat/contacts', kind: 'refuse', status: 500, times: 1 },
  });
  // Without an old copy of the contacts, readLately asks just once. The refusal must reach the
  // caller, since a finder without "Grandpa" would let that name through unnoticed.
  queryClient.clear();
  await expect(readNameFinder([group])).rejects.toMatchObject({ status: 500 });
});

test('whoever has come since is hidden from AI, and no message asks for all people again', async () => {
  const { username } = await registerTestAccount({ displayName: 'Katharina Lindqvist' });
  const { id: friend } = await registerTestAccount();
  const { id } = await signInNewAccount();
  const group = await createTestGroup([id], 'Family');
  queryClient.clear();
  const found = async () => (await readNameFinder([group]))('Katharina and Grandpa').length;
  expect(await found()).toBe(0);

  // As another member does it, and another device. The server tells of both.
  await addGroupMember(group, { username });
  await saveContact({ userId: friend, alias: 'Grandpa' });
  // Unlike clear, this keeps the old copies and only marks them stale. So readLately goes through
  // askAgain, and the one refusal below does not end the reading.
  await queryClient.invalidateQueries();
  await controlServer({
    fault: { path: '/api/chat/groups', kind: 'refuse', status: 500, times: 1 },
  });
  // One find for the new member's first name, one for the new alias.
  expect(await found()).toBe(2);
  requestLog.length = 0;
  expect(await found()).toBe(2);
  expect(requestLog).toEqual([]);
});
