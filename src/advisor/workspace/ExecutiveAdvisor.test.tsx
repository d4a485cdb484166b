/*
 * Runs the whole advisor in a browser against the test server, together with the gate that asks
 * for the account's consent. Each test starts with a new account and two conversations, one for
 * the advisor and one that shows whether consent has spread. The tests press what a user would
 * press, then compare the page with the settings store and the stored record. They cover consent,
 * the choice of source, other tabs, erasing and a question brought along.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { changeAdvisorRecord, readAdvisorRecord } from '@/advisor/preferences/advisorRecord';
import { AccountAiConsentGate } from '@/ai/AccountAiConsentGate';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { apiPut } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { createTestChannel } from '@/testing/conversations';
import { openOtherTab } from '@/testing/otherTab';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import ExecutiveAdvisor from './ExecutiveAdvisor';

const settings = () => useAiSettingsStore.getState();
/**
 * With exact, "Erase memory" does not also find "Erase memory…". A regular expression is matched
 * as it stands, which suits buttons whose name goes on after the title.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const heading = (name: string) => page.getByRole('heading', { name });
/**
 * Set anew before each test, so helpers such as show must not be called outside of one.
 */
let userId = 0;
let saved = 0;
let other = 0;

beforeEach(async () => {
  // Comes first because both channels are created for this account.
  userId = (await signInNewAccount()).id;
  // An ordinary channel takes the part of Saved Messages: the advisor only needs the id of a
  // dialog.
  saved = await createTestChannel([userId]);
  other = await createTestChannel([userId]);
  // The client is shared by all tests here, and answers cached for the previous account would
  // otherwise be served to this one.
  queryClient.clear();
  // As before an account has decided: nobody has said "no" here.
  useAiSettingsStore.setState({ enabled: false });
});

/**
 * Decides for the account on the server. Called before show, it spares the test the question that
 * a new account gets.
 */
const allowAi = () =>
  apiPut('/api/ai/account-preferences', { enabled: true, consentVersion: AI_CONSENT_VERSION });

/**
 * The gate is rendered beside the advisor because the account's dialog comes from there; without
 * it, "Keep AI off" could not be pressed.
 */
const show = (initialPrompt = '') =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ExecutiveAdvisor dialogId={saved} initialPrompt={initialPrompt} />
        <AccountAiConsentGate />
      </MemoryRouter>
    </QueryClientProvider>,
  );

test('opening it asks once, and "Keep AI off" holds', async () => {
  await show();
  await button('Keep AI off').click();
  await expect.element(heading('Meet your thinking partner.')).toBeVisible();
  // Opening enables the conversation once only, so after the refusal nothing may bring the dialog
  // back by itself.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(settings().enabled).toBe(false);
  // One chat alone is not offered while the account's consent is missing.
  await expect.element(button('Enable for this chat only')).not.toBeInTheDocument();
  // Asking again is up to the user, and this press opens the account's question and does not skip
  // it.
  await button('Enable in all chats').click();
  await expect.element(page.getByRole('dialog', { name: 'Osmire AI' })).toBeVisible();
});

test('opening it, or enabling it here, opens no other conversation', async () => {
  await show();
  // Polled, because consent is given by an effect that waits for the account's policy.
  await expect.poll(() => hasAiConsentForDialog(saved)).toBe(true);
  // Checked after the poll, when the advisor's own conversation has been opened and a grant that
  // went too far would show.
  expect(hasAiConsentForDialog(other)).toBe(false);
});

test('whoever cannot be asked is not said to have refused', async () => {
  const path = '/api/ai/status';
  // Fails a single request for the status, which leaves the advisor without an answer about Pro.
  await controlServer({ fault: { path, kind: 'refuse', status: 503, times: 1 } });
  await show();
  await expect.element(page.getByText('Please try again in a moment.')).toBeVisible();
  // Looked for only after the error is visible, so an empty page cannot pass for success.
  await expect.element(page.getByText('AI Pro is required')).not.toBeInTheDocument();
});

test('conversation context that is switched on can be switched off again', async () => {
  await allowAi();
  await show();
  // The account's consent covers all conversations, and the test needs that as its starting point.
  await expect.poll(() => hasAiConsentForDialog(other)).toBe(true);
  const allow = page.getByRole('checkbox', { name: /^Allow conversation context/ });
  const isClosed = () => expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  await button('Memory & preferences').click();
  // Switches the context off while a source beyond Saved Messages is picked. The two contradict
  // each other, so saving has to be refused.
  await allow.click();
  await button(/^Groups/).click();
  await button('Save preferences').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Changes could not be saved.');
  // Works because the refused dialog is still open with its draft; the second click switches the
  // context on again.
  await allow.click();
  await button('Save preferences').click();
  await isClosed();
  expect(hasAiConsentForDialog(other)).toBe(true);
  expect(await readAdvisorRecord(userId)).toMatchObject({ sourceId: 'groups' });

  await button('Memory & preferences').click();
  // This time the context goes off together with a source that needs no other conversation, and
  // saving succeeds.
  await allow.click();
  await button(/^Saved messages/).click();
  await button('Save preferences').click();
  await isClosed();
  expect(hasAiConsentForDialog(other)).toBe(false);
  // The map has to open under the narrowed consent too.
  await page.getByRole('tab', { name: /^Mind Map/ }).click();
  await expect.element(heading('Brain Mind Map')).toBeVisible();
});

test('enabled for its own conversation alone, it answers from that', async () => {
  await allowAi();
  await show();
  const context = page.getByRole('button', { name: /^AI context/ });
  await expect.element(context).toHaveTextContent('All conversations');
  // Takes consent away behind the interface. The workspace falls back to the consent panel, which
  // offers the single chat because the account has already agreed.
  settings().revokeAllE2eeConsent();
  await button('Enable for this chat only').click();
  // The stored choice is still "all"; only the source in force has become narrower.
  await expect.element(context).toHaveTextContent('Saved Messages');
  await page.getByRole('tab', { name: /^Mind Map/ }).click();
  await expect.element(page.getByText('0/1')).toBeVisible();
  // Nobody chooses a source again here, so the old label can only come back from the stored
  // choice.
  settings().grantAllE2eeConsent();
  await expect.element(context).toHaveTextContent('All conversations');
});

test('a source that another tab has narrowed holds here as well', async () => {
  await allowAi();
  await show();
  const context = page.getByRole('button', { name: /^AI context/ });
  // The label and "+ Boards" are neighbouring elements, hence no space between them in the joined
  // text.
  await expect.element(context).toHaveTextContent('All conversations+ Boards');
  const tab = openOtherTab();
  // Written through the other window, since a browser sends the storage event only to windows
  // other than the one that wrote.
  tab.window.localStorage.setItem(`osmire.advisor.boards.${userId}`, 'false');
  // The end of the text is pinned: a plain string would also match while "+ Boards" is still
  // there.
  await expect.element(context).toHaveTextContent(/All conversations$/);
  const known = { history: [], style: '', facts: '', entities: '', scopes: [], sourceId: 'all' };
  // The record is written before the message goes out, so whoever reads it again on hearing the
  // message finds the new source.
  await changeAdvisorRecord(userId, { fields: { sourceId: 'saved_only' }, known });
  new tab.window.BroadcastChannel('osmire-advisor-record').postMessage(userId);
  await expect.element(context).toHaveTextContent(/Saved Messages$/);
  tab.close();
});

test('erasing forgets notes and names, and keeps the way of writing', async () => {
  await allowAi();
  await show();
  await button('Memory & preferences').click();
  await button('Memory').click();
  const notes = page.getByRole('textbox', { name: 'What should it remember?' });
  await notes.fill('The gate is locked');
  // Changes the section before saving, so the test also shows that the note typed in the other one
  // is kept until then.
  await button('Writing style').click();
  await button('Friendly').click();
  await button('Save preferences').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(await readAdvisorRecord(userId)).toMatchObject({ facts: 'The gate is locked' });

  await button('Memory & preferences').click();
  await button('Memory').click();
  // The name with the dots only leads to the confirmation; the next press erases.
  await button('Erase memory…').click();
  await button('Erase memory').click();
  // The field in the open dialog has to become empty as well, not only the stored record.
  await expect.element(notes).toHaveValue('');
  expect(await readAdvisorRecord(userId)).toMatchObject({
    facts: '',
    entities: '',
    style: 'Warm, natural, and helpful. Use the language of the conversation.',
  });
});

test('what was asked in the message field waits in that of the advisor', async () => {
  await allowAi();
  await show('What is due today?');
  const field = page.getByRole('textbox', { name: 'Ask Osmire AI' });
  // The question is in the field and not yet sent; sending takes the press below.
  await expect.element(field).toHaveValue('What is due today?');
  // The second press falls on "Stop generating".
  await button('Send to Osmire AI').dblClick();
  // Despite the second press, the question has to end in something that can be copied.
  await expect.element(button('Copy')).toBeVisible();
});
