/*
 * Runs the consent form in a browser against a test server and checks what reaches the training
 * service. Before each test one account is registered that is both the signed-in owner and the
 * author of the messages, and fetch is wrapped so that request bodies are recorded. A test first
 * calls `write`, which fills the conversation and the message store, then renders the form and
 * works it by its visible names. The messages count as readable only after they were decrypted or
 * their plaintext was stored, so the tests do that themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type CurrentUser, toCurrentUser } from '@/contract/users';
import { encodePrivateControlPayload } from '@/crypto/protocol/privatePayload';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { part, signIn } from '@/testing/device';
import { writeMessage } from '@/testing/encryptedMessages';
import { serve } from '@/testing/network';
import { equip, type Person, registerPerson, registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { TrainingConsentForm } from './TrainingConsentForm';
import { getTrainingRecords } from './trainingApi';

/**
 * Fragments of the texts below. None may occur in any recorded request, so even part of a name or
 * number left over fails the test.
 */
const PRIVATE = ['4111', 'hunter2', 'ada@', 'Lovelace', 'Ada', 'Northern'];
const knowledge = 'Ada Lovelace keeps the plans of Northern Light in the blue cabinet';
const secrets = 'card 4111 1111 1111 1111, password: hunter2, write to ada@example.org soon please';

let owner: CurrentUser;
let ada: Person;
let dialogId: number;
/** What has left for the training service. */
let sent: string[];

/**
 * Sends the texts from ada to a fresh second person, one after another so that they keep their
 * order, and then loads the conversation as the owner. It sets `dialogId`, which `loaded` and the
 * rendered forms depend on.
 */
async function write(...texts: string[]): Promise<void> {
  const bea = await registerPerson();
  dialogId = await createTestDialog(ada.userId, bea.userId);
  for (const text of texts) {
    await addTestMessages(dialogId, ada.userId, [await writeMessage(ada, bea, text)]);
  }
  signIn(owner);
  useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
}

/**
 * Reads the store anew at each call, as ids are known only after `write`; it is empty before that.
 */
const loaded = () => useMessageStore.getState().byDialog[dialogId]?.items ?? [];
const button = (name: string) => page.getByRole('button', { name, exact: true });
const status = () => page.getByRole('status');
const consent = () => page.getByRole('checkbox');
const create = () => button('Send reviewed messages and create example');
/**
 * Finds a field by message id, since its label carries the id. `place` counts in the store, where
 * messages that the preview leaves out count too.
 */
const line = (place: number) =>
  page.getByRole('textbox', { name: `Scrubbed source ${loaded()[place]?.id}` });

beforeEach(async () => {
  const account = await registerTestAccount({ platformRole: 'owner' });
  owner = toCurrentUser(account);
  // The same account as `owner`, so what ada writes passes as the owner's own messages.
  ada = { username: account.username, ...(await equip(account.id)) };
  sent = [];
  // Taken before the spy is set, so that the wrapper calls the real function and not itself.
  const { fetch } = window;
  vi.spyOn(window, 'fetch').mockImplementation((input, init) => {
    // Recorded before the request goes out, so a body counts as sent even if the request fails. A
    // request without a body adds an empty string.
    if (String(input).startsWith('/api/training')) sent.push(String(init?.body ?? ''));
    return fetch(input, init);
  });
});
afterEach(async () => {
  vi.restoreAllMocks();
  await part();
});

test('what leaves was cleaned, read and allowed', async () => {
  // A control payload rather than words: it takes place 2 in the store but gets no line in the
  // preview.
  const reaction = encodePrivateControlPayload({
    kind: 'reaction',
    targetMessageId: 1,
    emoji: '👍',
    active: true,
    at: Date.now(),
  });
  await write(knowledge, 'Hello!', reaction, secrets, 'Deleted for me alone, and nobody else');
  // Hides the last message for this account, which must keep it out of the preview.
  useHiddenMessagesStore.getState().hide(loaded().at(-1)?.id ?? 0);
  await render(<TrainingConsentForm dialogId={dialogId} onCreated={() => undefined} />);
  // Nothing has been decrypted yet, so the preview is empty and the form asks to open the chat.
  await button('Preview messages safely').click();
  await expect.element(status()).toHaveTextContent('Open this chat first');

  const { signal } = new AbortController();
  for (const message of loaded()) await readMessageForAdvisor(message, ada.userId, signal);
  await page
    .getByRole('textbox', { name: 'Names or projects to hide' })
    .fill('Ada\nAda Lovelace\nNorthern Light');
  await button('Preview messages safely').click();
  await expect.element(status()).toHaveTextContent('Review every line below.');
  // Five messages were written; the reaction and the hidden one are missing, and the greeting
  // stays as a dropped line.
  expect(page.getByRole('listitem').elements()).toHaveLength(3);
  await expect.element(page.getByText('Message 2 · Too short or a greeting')).toBeVisible();

  await expect.element(create()).toBeDisabled();
  await consent().click();
  // Replaces the greeting with a longer text, so this line is now sent. It also carries a card
  // number typed after the preview was cleaned, which only the second scrubbing in `send` can
  // catch.
  await line(1).fill('The card is 4111 1111 1111 1111 and opens the door');
  // Consent was for the earlier text, so any correction must take it back.
  await expect.element(consent()).not.toBeChecked();
  await consent().click();
  await page.getByRole('combobox').selectOptions('Legal');
  await create().click();
  await expect.element(status()).toHaveTextContent('Your example is ready.');

  // Making the example is the last training request before the status changes, so its body is the
  // last one recorded.
  const request = JSON.parse(sent.at(-1) ?? '');
  expect(request).toMatchObject({ dialogId, domain: 'legal', mode: 'enterprise' });
  // The second text has no space after the placeholder because the replaced number took it along.
  expect(request.sources).toEqual([
    {
      messageId: loaded()[0]?.id,
      text: expect.stringMatching(/^\[ENTITY_\w+\] keeps the plans of \[ENTITY_\w+\] in the blue/),
    },
    { messageId: loaded()[1]?.id, text: 'The card is [IDENTIFIER]and opens the door' },
    {
      messageId: loaded()[3]?.id,
      text: 'card [IDENTIFIER], [SECRET], write to [EMAIL] soon please',
    },
  ]);
  for (const detail of PRIVATE) expect(sent.join()).not.toContain(detail);
  expect((await getTrainingRecords()).records).toHaveLength(1);
});

test('an example that exists already is looked for on the list as well', async () => {
  await write(knowledge);
  const { signal } = new AbortController();
  for (const message of loaded()) await readMessageForAdvisor(message, ada.userId, signal);
  const created = vi.fn();
  await render(<TrainingConsentForm dialogId={dialogId} onCreated={created} />);
  // Both rounds send the same message, so the second is refused as a duplicate. A preview is
  // needed each time because success clears it.
  for (const answer of ['Your example is ready.', 'This example already exists.']) {
    await button('Preview messages safely').click();
    await consent().click();
    await create().click();
    await expect.element(status()).toHaveTextContent(answer);
  }
  // The callback must run for the duplicate too, though that round shows an error.
  expect(created).toHaveBeenCalledTimes(2);
});

test('a damaged message lets nothing be prepared, and a name added meanwhile is hidden too', async () => {
  await write(knowledge);
  const [message] = loaded();
  if (message === undefined) throw new Error('The message is missing.');
  // Overwrites the locally stored plaintext of the one message, first with text that preparation
  // fails on, then with the good one.
  const store = (text: string) =>
    writePlaintext(ada.userId, dialogId, message.id, text, message.content, 1, ada.userId);
  await store('OMP1:{');
  await render(<TrainingConsentForm dialogId={dialogId} onCreated={() => undefined} />);
  await button('Preview messages safely').click();
  await expect.element(status()).toHaveTextContent('Local preparation failed.');

  await store(knowledge);
  // Bound because the native method throws when called without its own object.
  const sign = crypto.subtle.sign.bind(crypto.subtle);
  const names = page.getByRole('textbox', { name: 'Names or projects to hide' });
  await names.fill('Ada');
  // Adds a name in the middle of preparation. The first signing waits until the field is filled,
  // so the run that began with "Ada" alone ends with outdated names and has to be repeated.
  vi.spyOn(crypto.subtle, 'sign').mockImplementationOnce(async (...parts) => {
    await names.fill('Ada\nNorthern Light');
    return sign(...parts);
  });
  await button('Preview messages safely').click();
  await expect.element(line(0)).toHaveValue(expect.stringMatching(/plans of \[ENTITY_\w+\] in/));
});

test('whoever takes the permission back hears what is left', async () => {
  await write(knowledge);
  const withdrawn = vi.fn();
  await render(
    <TrainingConsentForm dialogId={dialogId} onCreated={() => undefined} onWithdrawn={withdrawn} />,
  );
  await page.getByText('Manage permission').click();
  const withdraw = button('Withdraw permission for this conversation');
  const path = `/api/training/consent/${dialogId}`;
  // The answer to one withdrawal gets lost; the form must still report success.
  await controlServer({ fault: { path, times: 1, kind: 'lose-answer' } });
  await withdraw.click();
  await expect.element(status()).toHaveTextContent('Consent revoked.');
  expect(withdrawn).toHaveBeenCalledOnce();
  // An empty group before the one with the error checks that the nested lists are flattened.
  serve(path, () => ({ cleanup: [[], [{ error: 'ADAPTER_CLEANUP_REQUIRED' }]] }));
  await withdraw.click();
  await expect.element(status()).toHaveTextContent('an administrator must finish cleanup');
  serve(path);
});
