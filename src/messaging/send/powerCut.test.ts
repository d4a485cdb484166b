/*
 * Checks that a key's step is on the disk before anything sealed with it leaves the page. Both
 * ways out are wrapped: the socket event that sends a message and the PATCH request that saves an
 * edit. Each notes which stores a power cut would undo at that instant and then passes the call
 * on. A test sends a text, then edits it or reacts to it, and looks at both notes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getSocket } from '@/api/socket';
import { encodePrivateControlPayload } from '@/crypto/protocol/privatePayload';
import { getMessages } from '@/messaging/api/messages';
import { createDirect, createGroup } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { watchDisk } from '@/testing/disk';
import type { Person } from '@/testing/people';
import { sendControlEvent } from './controlEvents';
import { editTextMessage } from './editText';
import type { SendTarget } from './sealOutgoing';
import { sendTextMessage } from './sendText';

let ada: Person;
let bea: Person;
const inDanger = watchDisk();
/** What a power cut would have undone each time that something encrypted left. */
const atLeave: string[][] = [];

beforeEach(async () => {
  [ada, bea] = await meetPeople();
  // Emptied in place, as the spies and the tests share this one array.
  atLeave.length = 0;
  const socket = getSocket();
  // Taken before the spy replaces it; otherwise the spy would call itself without end.
  const { emit } = socket;
  vi.spyOn(socket, 'emit').mockImplementation((...args) => {
    // Noted before the call is passed on, because a write that finishes later would hide the
    // danger.
    if (args[0] === 'send_message') atLeave.push(inDanger());
    return emit.apply(socket, args);
  });
  const { fetch } = window;
  vi.spyOn(window, 'fetch').mockImplementation((input, init) => {
    if (init?.method === 'PATCH') atLeave.push(inDanger());
    return fetch(input, init);
  });
});
afterEach(async () => {
  vi.restoreAllMocks();
  await part();
});

async function edit(target: SendTarget): Promise<void> {
  const [message] = (await getMessages(target.dialogId)).messages;
  if (message === undefined) throw new Error('There is nothing to edit.');
  expect(await editTextMessage({ ...target, message, text: 'hello' })).toBe('saved');
}

const react = async (target: SendTarget) => {
  const reaction = {
    kind: 'reaction',
    targetMessageId: 3,
    emoji: '❤️',
    active: true,
    at: 1,
  } as const;
  const plaintext = encodePrivateControlPayload(reaction);
  await sendControlEvent({ ...target, myId: ada.userId, plaintext });
};

test.each([
  ['an edit in a direct conversation', createDirect, edit],
  ['an edit in a group', createGroup, edit],
  ['a reaction', createDirect, react],
])('no key seals twice when the power fails right after %s has left', async (_, create, act) => {
  const target = await create(ada, bea);
  expect(await sendTextMessage({ ...target, text: 'helo' })).toBe(true);
  // The edit needs a message that the server already has.
  await expect.poll(async () => (await getMessages(target.dialogId)).messages.length).toBe(1);
  await act(target);
  // One note for the text and one for the act. Without this count, an act that left by some other
  // way would pass unseen.
  expect(atLeave).toHaveLength(2);
  for (const stores of atLeave) {
    // Other stores may still be waiting for the disk; only the two that hold key state matter
    // here.
    expect(stores).not.toContain('ratchet-sessions');
    expect(stores).not.toContain('group-keys');
  }
});
