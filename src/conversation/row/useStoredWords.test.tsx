/*
 * Checks that the hook shows what this device has stored and follows deletions and edits. The
 * first case writes into the store directly; the second goes through real encryption, sending and
 * syncing between two people. They take turns on one page, so what Bea does reaches Ada only after
 * a switch back to her and a sync.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { readStoredText, writePlaintext } from '@/crypto/vault/plaintextStore';
import { editMessageRest, getMessage } from '@/messaging/api/messages';
import { decryptMessageText } from '@/messaging/decrypt/messageText';
import { editTextMessage } from '@/messaging/send/editText';
import { forgetTexts } from '@/messaging/store/forgetMessages';
import { catchUpSync } from '@/messaging/sync/catchUpSync';
import { addTestMessages, createDirect, createGroup } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { writeMessage } from '@/testing/encryptedMessages';
import { write } from '@/testing/groupMembers';
import { actAs, type Person } from '@/testing/people';
import { useStoredWords } from './useStoredWords';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [ada, bea] = await meetPeople();
});
afterAll(part);

/**
 * The word for an empty result lets the polls tell it from a quote that shows text.
 */
function Quote({ dialogId, id }: { dialogId: number; id: number }) {
  return <q>{useStoredWords(dialogId, id) || 'nothing'}</q>;
}

test('what was read of a message is shown in its own conversation alone, until it is deleted', async () => {
  const photo = {
    v: 2,
    k: btoa('k'.repeat(32)),
    iv: btoa('i'.repeat(12)),
    meta: { mime: 'image/png', name: 'tent.png', size: 9 },
  };
  // A text and the key payload of a picture: the first must lose its stars, the second must become
  // a label chosen by its mime type.
  const texts = [encodePrivateTextPayload({ body: '**Meet** at the hut' }), JSON.stringify(photo)];
  for (const [n, text] of texts.entries()) {
    await writePlaintext(ada.userId, 7, 41 + n, text, 'cipher');
  }
  const screen = await render(
    <>
      <Quote dialogId={7} id={41} />
      <Quote dialogId={7} id={42} />
      <Quote dialogId={8} id={41} />
    </>,
  );
  const shown = () => [...screen.container.querySelectorAll('q')].map((quote) => quote.textContent);
  await expect.poll(shown).toEqual(['Meet at the hut', '📷 Photo', 'nothing']);
  // Message 42 keeps its words, so forgetting touches only the ids it names.
  forgetTexts([41]);
  await expect.poll(shown).toEqual(['nothing', '📷 Photo', 'nothing']);
});

const inGroup = async (dialogId: number) => ({
  content: await write(bea, dialogId, 'At eight'),
  e2eeProtocol: 'OGS1' as const,
});

test.each([
  ['a private conversation', createDirect, () => writeMessage(bea, ada, 'At eight'), 'OMR1'],
  ['a group', createGroup, inGroup, 'OGS1'],
] as const)(
  'in %s, what was edited while this device was away has its new words, or none',
  async (_, create, seal, e2eeProtocol) => {
    const target = await create(bea, ada);
    const { dialogId } = target;
    const [id = 0] = await addTestMessages(dialogId, bea.userId, [await seal(dialogId)]);
    await actAs(ada);
    await catchUpSync();
    // Reading the message once puts its words into the store; the hook decrypts nothing by itself.
    await decryptMessageText(await getMessage(id), ada.userId);
    const { container } = await render(<Quote dialogId={dialogId} id={id} />);
    await expect.poll(() => container.textContent).toBe('At eight');

    await actAs(bea);
    await editTextMessage({ ...target, message: await getMessage(id), text: 'At nine' });
    await actAs(ada);
    await catchUpSync();
    await expect.poll(() => container.textContent).toBe('At nine');

    await actAs(bea);
    // Content that cannot be decrypted must take "At nine" away too, since those words no longer
    // belong to the message. The first edit has already raised the revision to 2.
    await editMessageRest(id, { content: 'damaged', e2eeProtocol, expectedRevision: 2 });
    await actAs(ada);
    await catchUpSync();
    await expect.poll(() => container.textContent).toBe('nothing');
    // The next page has nothing but what is stored.
    expect(await readStoredText(ada.userId, dialogId, id)).toBeUndefined();
  },
);
