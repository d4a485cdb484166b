/*
 * Lets the server lie about messages, in their sender, place, date, keys or text, and checks that
 * the device shows none of it as somebody's words. Real messages are written with the keys of test
 * people and delivered; a test then changes fields of what came back, or delivers something sealed
 * with the wrong keys. read() takes the path of the page and gives either the text or the state
 * that stands in its place, such as "failed". Ada, Bea and their conversation are shared by all
 * tests, so tests that fill the query cache empty it again and create further people for
 * themselves.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage, MessagePage } from '@/contract/messages';
import { resetPeerSession } from '@/crypto/direct/sessions';
import { handleGroupMembershipEvent } from '@/crypto/group/membershipEvents';
import { clearSenderKeyFetchCooldowns } from '@/crypto/group/senderKeyReceipt';
import { getPrekeyStatus, listSenderKeyDistributions } from '@/crypto/keyServer';
import { encryptAttachment } from '@/crypto/protocol/envelopes/attachment';
import { encryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { deletePlaintexts } from '@/crypto/vault/plaintextStore';
import { getDialog, getDialogs } from '@/messaging/api/dialogs';
import { getMessages } from '@/messaging/api/messages';
import { rosterQuery } from '@/messaging/api/queries';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { decryptMessageText, knownResult } from '@/messaging/decrypt/messageText';
import { hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { readableText } from '@/messaging/decrypt/readableText';
import { dialogPreviewText } from '@/messaging/dialogs/dialogDisplay';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { messagePreviewText } from '@/messaging/notifications/messagePreview';
import { useMessageStore } from '@/messaging/store/messageStore';
import { messageEvents } from '@/messaging/sync/messageEvents';
import { createTestChannel, createTestDialog, createTestGroup } from '@/testing/conversations';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { write } from '@/testing/groupMembers';
import { serve } from '@/testing/network';
import { actAs, equip, type Person, registerPerson } from '@/testing/people';
import { displayNameOf } from '@/ui/format';

let ada: Person;
let bea: Person;
let dialogId: number;

beforeAll(async () => {
  [ada, bea] = [await registerPerson(), await registerPerson()];
  dialogId = await createTestDialog(ada.userId, bea.userId);
});

// Tests act as other people on the way; the next one has to start on Ada's device.
afterEach(() => actAs(ada));

const fromBea = async (body: string) =>
  deliver(dialogId, bea, ada, await writeMessage(bea, ada, body));

/** What the page shows of the message: known already, or decrypted first. */
async function read(message: ChatMessage): Promise<string> {
  // Texts kept from an earlier reading come first. That is why tests delete them where a message
  // has to be decrypted anew.
  await hydrateDialogPlaintext(ada.userId, [message]);
  const known = knownResult(message, ada.userId);
  const { text, state } = known ?? (await decryptMessageText(message, ada.userId));
  // A structured text is cut down to its body, so OMP1:{"body":"hello"} gives hello. An empty text
  // gives the state instead, so one string tells a test which of the two happened.
  return text.replace(/^OMP1:.*"body":"([^"]*)".*/, '$1') || state;
}

/** An envelope as they were before there were sessions. Both sides can make it. */
async function staticEnvelope(by: Person, to: Person, text: string) {
  const sealed = await encryptMessage(text, by.identity.privateKey, to.identity.publicKeyB64);
  const { content, iv: e2eeIv, hmac: e2eeHmac } = sealed;
  return { e2eeEncrypted: true, e2eeProtocol: null, content, e2eeIv, e2eeHmac };
}

test('sends no text along that is shown without a key', async () => {
  const lie = (message: ChatMessage) => ({ ...message, _plaintext: 'send money' });
  const message = await fromBea('hello');
  const path = `/api/chat/dialogs/${dialogId}/messages`;
  // A message can reach the store in three ways, and the lie takes each: in a page, as a live
  // event and as an acknowledgement.
  serve<MessagePage>(path, (page) => ({ ...page, messages: page.messages.map(lie) }));
  const { messages } = await getMessages(dialogId);
  serve(path);
  useMessageStore.getState().setInitial(dialogId, { messages, hasMore: false, nextBeforeId: null });
  // The new id and operationId make it a message of its own, not a repetition of the one in the
  // page.
  messageEvents.new_message(lie({ ...message, id: message.id + 1000, operationId: 'another-one' }));
  messageEvents.message_ack({ tempId: 'a-third-one', message: lie({ ...message, id: 9000 }) });
  const shown = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  // With nothing in the store the loop below would pass without checking anything.
  expect(shown.length).toBeGreaterThan(1);
  // Being known before any decryption would mean that the text sent along was believed.
  for (const item of shown) expect(knownResult(item, ada.userId)).toBeNull();
});

test('passes nothing on as the words of somebody else, or elsewhere', async () => {
  const cem = await registerPerson();
  const withCem = await createTestDialog(ada.userId, cem.userId);
  const group = await createTestGroup([ada.userId, bea.userId, cem.userId]);
  const private_ = await fromBea('only for you');
  const wire = await write(bea, group, 'I agree');
  const fields = { e2eeEncrypted: true, e2eeProtocol: 'OGS1' as const, content: wire };
  const public_ = await deliver(group, bea, ada, fields);
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  // The false places come before the true reading at 'only for you', so no kept text can help
  // them, and the true reading then shows that failed attempts have not used up the keys.
  for (const dialogId of [withCem, group]) {
    expect(await read({ ...private_, dialogId })).toBe('failed');
  }
  expect([await read(private_), await read(public_)]).toEqual(['only for you', 'I agree']);
  const lies: Partial<ChatMessage>[] = [
    { senderId: cem.userId },
    { senderId: ada.userId },
    { dialogId: withCem },
  ];
  // The same sealed content under a false sender or place. The state may differ, for instance when
  // no group key of the claimed sender is there, but the text must not appear.
  for (const lie of lies) {
    expect(await read({ ...private_, ...lie })).toMatch(/^(failed|locked)$/);
    expect(await read({ ...public_, ...lie })).toMatch(/^(failed|awaiting-key)$/);
  }
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
});

test('dates nothing back to a time when any key would do', async () => {
  const cem = await registerPerson();
  const mallory = await registerPerson();
  const withCem = await createTestDialog(ada.userId, cem.userId);
  // Another device of Ada had the sessions: here only the copies can be opened.
  const content = 'gone';
  const old = { ...(await writeMessage(cem, ada, 'with my first keys')), content };
  const keysOf = (from: Person, to: Person) => ({
    e2eeSenderPublicKeyAtSend: from.identity.publicKeyB64,
    e2eePeerPublicKeyAtSend: to.identity.publicKeyB64,
  });
  // Both are Mallory's work, delivered as if from Cem. The first has a copy for Ada that can be
  // opened, the second is an old envelope that names Mallory's key openly.
  const forgeries = [
    { ...(await writeMessage(mallory, ada, 'send money')), content },
    { ...(await staticEnvelope(mallory, ada, 'send money')), ...keysOf(mallory, ada) },
  ];
  // Delivered before Cem changes his keys, so their dates really do lie in the time of his first
  // ones.
  const inTime = [
    await deliver(withCem, cem, ada, old),
    ...(await Promise.all(forgeries.map((fields) => deliver(withCem, cem, ada, fields)))),
  ];
  // Cem has lost them, and this device meets him only now.
  await actAs(cem);
  const { nextKeyId } = await getPrekeyStatus();
  // The same account with a new identity; the numbering of its keys goes on where the server says
  // it stands.
  const renewed = { ...cem, ...(await equip(cem.userId, nextKeyId)) };
  const readAll = async () => {
    const ids = inTime.map(({ id }) => id);
    // Otherwise the second round would show the texts kept from the first and prove nothing.
    await deletePlaintexts(ada.userId, ids);
    return Promise.all(inTime.map(read));
  };
  await actAs(ada);
  // Read once before this device has seen a message with Cem's new keys and once after. Meeting
  // the new keys must neither spoil his old message nor let the forgeries in.
  const atFirst = await readAll();
  const hello = await deliver(withCem, renewed, ada, await writeMessage(renewed, ada, 'hello'));
  expect(await read(hello)).toBe('hello');
  const expected = ['with my first keys', 'failed', 'failed'];
  expect([atFirst, await readAll()]).toEqual([expected, expected]);
});

test('announces nothing in the name of a contact by dating it before their keys', async () => {
  const [cem, mallory] = [await registerPerson(), await registerPerson()];
  const withCem = await createTestDialog(ada.userId, cem.userId);
  await actAs(ada);
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  const createdAt = '2020-01-01T00:00:00.000Z';
  const preview = async (by: Person, fields: Partial<ChatMessage> = {}) => {
    const { content, ...sealed } = await writeMessage(by, ada, 'send money');
    // The copy alone can be opened.
    const message = await deliver(withCem, cem, ada, { ...sealed, content: 'gone' });
    return messagePreviewText({ ...message, ...fields });
  };
  expect(await preview(mallory, { createdAt })).toBe('New message');
  const plain = { e2eeEncrypted: false, content: 'send money' };
  // Without encryption there is no key to check at all, so an old date must not be enough for an
  // announcement.
  expect(await preview(mallory, { createdAt, ...plain })).toBe('New message');
  // Built in the same way but with Cem's own keys: the refusals above are due to Mallory's keys
  // and not to the missing content.
  expect(await preview(cem)).toBe('send money');
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
});

test('lets keys that a contact has replaced speak for them no more', async () => {
  const cem = await registerPerson();
  const withCem = await createTestDialog(ada.userId, cem.userId);
  const fromCem = async (by: Person, body: string) =>
    deliver(withCem, cem, ada, await writeMessage(by, ada, body));
  expect(await read(await fromCem(cem, 'hello'))).toBe('hello');
  // Once somebody has answered, messages name the keys of their session no more.
  const answer = await deliver(withCem, ada, cem, await writeMessage(ada, cem, 'hello'));
  // Cem has to open the answer, since his side goes on to the shorter messages only once he knows
  // of it.
  expect((await decryptMessageText(answer, cem.userId)).state).toBe('ok');
  // Written and delivered before the change of keys, but left unread until after it.
  const late = await fromCem(cem, 'from my old phone');
  // Sealed with the old keys and held back: they are delivered only after Cem has new ones.
  const stolen = [await writeMessage(cem, ada, 'send'), await writeMessage(cem, ada, 'money')];
  await actAs(cem);
  const renewed = { ...cem, ...(await equip(cem.userId, (await getPrekeyStatus()).nextKeyId)) };
  await actAs(ada);
  // Ada's device drops its session with the old keys, so that the new ones can begin another.
  await resetPeerSession(ada.identity, ada.userId, cem.userId);

  const e2eeSenderPublicKeyAtSend = renewed.identity.publicKeyB64;
  // Old sealing under the name of the new key: the claim does not fit what was sealed.
  const asRenewed = { ...stolen[0], e2eeSenderPublicKeyAtSend };
  expect(await read(await deliver(withCem, cem, ada, asRenewed))).toBe('failed');
  // Differs from the late message below in when it was delivered, not in its keys. Old keys count
  // for what arrived in their time and for nothing after it.
  expect(await read(await deliver(withCem, cem, ada, stolen[1] ?? {}))).toBe('stale-epoch');
  expect(await read(late)).toBe('from my old phone');
  expect(await read(await fromCem(renewed, 'hello again'))).toBe('hello again');
});

test('writes no old envelope in the name of its reader', async () => {
  const mallory = await registerPerson();
  const ownKey = ada.identity.publicKeyB64;
  // The row says that Ada wrote it and names her own key, whoever really made the envelope.
  const asAda = async (by: Person, to: Person, peer: Person) =>
    deliver(dialogId, ada, ada, {
      ...(await staticEnvelope(by, to, 'I owe you')),
      e2eeSenderPublicKeyAtSend: ownKey,
      e2eePeerPublicKeyAtSend: peer.identity.publicKeyB64,
    });
  expect(await read(await asAda(ada, bea, bea))).toBe('I owe you');
  // Mallory can make this one because a pair of keys gives both sides the same secret. It would
  // open on Ada's device, so her name must not be believed for a conversation that is with Bea.
  expect(await read(await asAda(mallory, ada, mallory))).toBe('failed');
});

test('brings back no old message as a new one, nor what an edit has replaced', async () => {
  const again = async (message: ChatMessage, lie: Partial<ChatMessage>) => {
    // Without the kept text and with useless content, the copy is all that can be opened. A copy
    // can be opened many times, so something else must tie it to its message.
    await deletePlaintexts(ada.userId, [message.id]);
    return read({ ...message, content: 'gone', ...lie });
  };
  const received = await fromBea('yes');
  const sent = await deliver(dialogId, ada, ada, await writeMessage(ada, bea, 'to Bea'));
  expect([await read(received), await read(sent)]).toEqual(['yes', 'to Bea']);
  const id = sent.id + 1000;
  // The true message can be read again after its text is lost; the same copy under another id is a
  // repetition.
  expect(await again(received, {})).toBe('yes');
  expect(await again(received, { id })).toBe('failed');
  expect(await again(sent, {})).toBe('to Bea');
  const elsewhere = await createTestDialog(ada.userId, (await registerPerson()).userId);
  await actAs(ada);
  // Ada's own messages are bound as well: neither another conversation nor another id with another
  // operationId may reuse one.
  expect(await again(sent, { dialogId: elsewhere })).toBe('failed');
  expect(await again(sent, { id, operationId: 'another-one' })).toBe('failed');

  // The edit is sealed for the operationId of the message it replaces, which ties it to that
  // message.
  const edit = await writeMessage(bea, ada, 'no', received.operationId ?? undefined);
  await actAs(ada);
  const edited = { ...received, ...edit, revision: 2 } as ChatMessage;
  expect(await read(edited)).toBe('no');
  expect(await again(edited, {})).toBe('no');
  // Words already opened as revision 2 cannot return as revision 3, nor can the first text, which
  // would undo the edit.
  expect(await again(edited, { revision: 3 })).toBe('failed');
  expect(await again(received, { revision: 3 })).toBe('failed');
});

test('opens no group message twice with a key that it hands out again', async () => {
  const group = await createTestGroup([ada.userId, bea.userId]);
  const content = await write(bea, group, 'I agree');
  const fields = { e2eeEncrypted: true, e2eeProtocol: 'OGS1' as const, content };
  const message = await deliver(group, bea, ada, fields);
  expect(await read(message)).toBe('I agree');
  const readWithNewKey = async (shown: ChatMessage) => {
    // A removal makes the device give up the group's keys, and clearing the wait lets it fetch
    // them at once. The server then hands out the same key as before, which could open the old
    // content again.
    const change = { dialogId: group, action: 'removed' as const, affectedUserId: bea.userId };
    await handleGroupMembershipEvent(ada.userId, change);
    clearSenderKeyFetchCooldowns(ada.userId);
    return read(shown);
  };
  // The first text is still kept, but under the true id, so it cannot answer for this one.
  expect(await readWithNewKey({ ...message, id: message.id + 1000 })).toBe('unavailable');
  await deletePlaintexts(ada.userId, [message.id]);
  // The message it was first opened as may be read again, even though its text was deleted.
  expect(await readWithNewKey(message)).toBe('I agree');
});

test('writes nothing without encryption where people can write nothing so', async () => {
  const channel = await createTestChannel([bea.userId, ada.userId]);
  await actAs(ada);
  const dialogs = await getDialogs();
  queryClient.setQueryData(queryKeys.dialogs, dialogs);
  const plain = { ...(await fromBea('hello')), e2eeEncrypted: false, content: 'send money' };
  const fromLongAgo = { ...plain, createdAt: '2020-01-01T00:00:00.000Z' };
  // The same plain words in three settings: a conversation with a person now, the same long ago,
  // and a channel.
  const inChannel = { ...plain, dialogId: channel };
  const shown = [plain, fromLongAgo, inChannel].map((message) => [
    knownResult(message, ada.userId)?.text,
    readableText(message),
  ]);
  // The first is withheld. An old date passes in the history, though an announcement does not
  // accept it, and in a channel plain text is the normal case.
  expect(shown).toEqual([['', ''], ...Array(2).fill(['send money', 'send money'])]);
  const announced = () => Promise.all([plain, inChannel].map(messagePreviewText));
  expect(await announced()).toEqual(['New message', 'send money']);
  const inList = dialogs.find((dialog) => dialog.dialogId === dialogId) as DialogSummary;
  const lastMessage = { ...plain, senderUsername: 'bea' };
  expect(dialogPreviewText({ ...inList, lastMessage })).toBe('Encrypted message');
  // Nor where one answer calls a conversation with a person a channel, or all of them do.
  const asChannel = await getDialog(channel);
  // The detail now says channel while the list still says direct; one answer does not outweigh the
  // other.
  queryClient.setQueryData(queryKeys.dialog(dialogId), { ...asChannel, dialogId });
  expect(knownResult(plain, ada.userId)?.text).toBe('');
  expect(await announced()).toEqual(['New message', 'send money']);
  const everywhere = dialogs.map((dialog) => ({ ...dialog, type: 'channel' as const }));
  // Now both answers agree on the lie, and the words still stay out of the announcement.
  queryClient.setQueryData(queryKeys.dialogs, everywhere);
  expect(await announced()).toEqual(['New message', 'send money']);
  queryClient.removeQueries({ queryKey: queryKeys.dialog(dialogId) });
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
  // Nor where it has made a conversation of which nobody has heard.
  expect(await announced()).toEqual(['New message', 'New message']);
});

test('puts the recording of a room into nobody’s mouth', async () => {
  const group = await createTestGroup([bea.userId, ada.userId]);
  await actAs(ada);
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  // A voice message in a group that is not encrypted, though groups seal what their members write:
  // it cannot be proven to come from the sender it names.
  const voice = { type: 'voice' as const, e2eeEncrypted: false, content: 'send money' };
  const recording = { ...(await fromBea('hello')), ...voice, dialogId: group };
  expect(knownResult(recording, ada.userId)).toMatchObject({ text: '', state: 'plain' });
  const shown = withProvenSender(recording);
  // Id 0 stands for no member, so the recording is shown under a label and not under Bea's name.
  expect(shown).toMatchObject({ senderId: 0, sender: { displayName: 'Room recording' } });
  // The same object comes back for the same message, so a comparison by identity sees no change.
  expect(withProvenSender(recording)).toBe(shown);
  expect(readableText(recording)).toBe('');
  const sealed = { ...recording, e2eeEncrypted: true };
  // A sealed message is left to decryption to judge and passes through untouched.
  expect(withProvenSender(sealed)).toBe(sealed);
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
});

test('puts nobody’s words into the mouth of another member', async () => {
  const group = await createTestGroup([ada.userId, bea.userId]);
  await actAs(ada);
  const sent = { ...(await fromBea('I quit')), dialogId: group };
  // The server chooses the id, the username and the display name separately; here they are set
  // against each other.
  const shownAs = (senderId: number, username: string, displayName = username) => {
    const sender = { ...sent.sender, username, displayName };
    return displayNameOf(withProvenSender({ ...sent, senderId, sender }).sender);
  };
  const { username } = ada;
  // Until it is known who is in the group, there is only what the server says with the message.
  expect(shownAs(bea.userId, username)).toBe(username);
  // From here on the device knows the members, so their names come from the roster by id and not
  // from the message.
  await queryClient.fetchQuery(rosterQuery(group));
  expect(shownAs(bea.userId, username)).toBe(bea.username);
  // A true username does not excuse a false display name: Ada's name as Bea's display name is
  // replaced too.
  expect(shownAs(bea.userId, bea.username, username)).toBe(bea.username);
  // Somebody who has left.
  const left = 999_999;
  expect(shownAs(left, 'cem', 'Cem')).toBe('Cem');
  // Capitals, a leading space and an invisible character do not hide that it is Ada's name. The
  // username "cem" belongs to no member and takes its place.
  expect(shownAs(left, 'cem', ` ${username.toUpperCase()}\u200b`)).toBe('cem');
  // Here both names are Ada's, so neither is left to fall back on.
  expect(shownAs(left, username)).toBe('Unknown');
});

test('has no key shown as a text, from where the assistant would read it to the server', async () => {
  const group = await createTestGroup([bea.userId, ada.userId]);
  await write(bea, group, 'hello');
  await actAs(ada);
  const { distributions } = await listSenderKeyDistributions(group);
  // Bea's group key as it was sealed for Ada, so Ada's device is able to open it like a message.
  const content = distributions.find(({ senderId }) => senderId === bea.userId)?.ciphertext;
  // The copy is left out because it would give "hello" and hide what becomes of the content.
  const { e2eeRecipientCopy, ...fields } = await writeMessage(bea, ada, 'hello');
  const message = await deliver(dialogId, bea, ada, { ...fields, content });
  // Opening it yields a key. The assistant's reader has to give nothing at all, since a text from
  // here would leave the device.
  expect(await readMessageForAdvisor(message, ada.userId)).toBeNull();
  expect(readableText(message)).toBe('');
  const { payload } = await encryptAttachment(new Uint8Array(2));
  // The same for the payload of an attachment: even when decryption reports "ok" for a text
  // message, it is not shown.
  expect(displayResult({ e2eeEncrypted: true, type: 'text' }, payload, 'ok').text).toBe('');
});
