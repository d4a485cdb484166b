/*
 * Runs the assistant in a real browser against a test server, from the question to the cited
 * answer, and checks its helpers for citations and for classifying questions directly. Before each
 * test a new account gets a channel with three messages and consent for it, so a test has to take
 * consent away itself if it needs to start without. Answers can be scripted and requests are
 * logged, which lets the tests look at what was sent as well as what is shown.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { currentUserId } from '@/session/authStore';
import { setNextAnswer } from '@/testing/assistant';
import { addTestMessages, createTestChannel, createTestDialog } from '@/testing/conversations';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { requestLog, watchBodies } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import {
  type ConversationAssistantRequest,
  classifyAssistantQuestion,
  useAssistantRequest,
} from './assistantRequest';
import { ConversationAssistant } from './ConversationAssistant';
import { findSources, linkSources, withoutSources } from './citations';

let dialogId = 0;
/**
 * In the order in which the messages were added, so ids[1] is the one about the tickets.
 */
let ids: number[] = [];

/**
 * Without exact, 'Tasks' would also match 'Review and add tasks to a board'.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const answer = () => page.getByRole('region', { name: 'Osmire answer' });
const field = () => page.getByRole('textbox');
/**
 * A function, because the log grows while a test runs and has to be counted at the moment of the
 * assertion.
 */
const questions = () => requestLog.filter((each) => each.endsWith('/conversation/stream')).length;

beforeEach(async () => {
  const { id } = await signInNewAccount();
  dialogId = await createTestChannel([id]);
  ids = await addTestMessages(dialogId, id, [
    'We decided on the upper trail',
    'Please buy the tickets',
    'Lovely weather',
  ]);
  // The client is shared by the tests, so a cached status from the last one could stand in for the
  // request that a test means to provoke.
  queryClient.clear();
  // Everything is revoked first, so that consent for this one dialog is all that is left.
  useAiSettingsStore.getState().revokeAllE2eeConsent();
  useAiSettingsStore.getState().enableForDialog(dialogId);
  // Emptied in place and last: the array is imported, and requests made by the setup must not
  // count.
  requestLog.length = 0;
});

const show = (request: ConversationAssistantRequest | null = null) =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <main>
          <h1>Osmire</h1>
        </main>
        <ConversationAssistant
          dialogId={dialogId}
          name="Weekend hike"
          open
          onClose={() => undefined}
          unreadCount={0}
          request={request}
        />
      </MemoryRouter>
    </QueryClientProvider>,
  );

test('an answer quotes messages, and tasks can become cards', async () => {
  await show();
  await expect.element(page.getByText('What would you like to know?')).toBeVisible();
  await button('Tasks').click();
  await button('Generate').click();
  await expect.element(answer()).toHaveTextContent(/Please buy the tickets 1/);
  // The source is numbered by its place in the answer, not by its place in the chat: the second
  // message is source 1 here.
  await expect.element(button(`1 · Message #${ids[1]}`)).toBeVisible();
  await page.getByText('Messages used').click();
  await expect.element(page.getByText('Scanned 3 messages; shared 3 excerpts.')).toBeVisible();
  expect(await findBarriers()).toEqual([]);
  expect(findCutOff()).toEqual([]);
  await button('Review and add tasks to a board').click();
  await expect
    .element(page.getByRole('dialog', { name: 'Turn conversation into a plan' }))
    .toBeVisible();
  // Escape closes only the plan. The question dialog was hidden behind it, not unmounted, so its
  // answer is there again.
  await userEvent.keyboard('{Escape}');
  await expect.element(answer()).toHaveTextContent(/Please buy the tickets/);
});

test('people are spoken of by name, which AI never sees', async () => {
  const me = currentUserId() ?? 0;
  const { id: tom } = await registerTestAccount({ displayName: 'Tom Berg' });
  await controlServer({ actAs: me });
  await createTestDialog(me, tom);
  await addTestMessages(dialogId, me, ['Tom brings the tent', 'ask tom first']);
  // Has to watch before the question is asked, or the body would be missed.
  const sent = watchBodies('/conversation/stream');
  await show();
  await field().fill('What about TOM?');
  await button('Ask Osmire').click();
  // The message says 'tom' in lower case and comes back as 'Tom', which shows that the name was
  // taken out and put in again from the display name.
  await expect.element(answer()).toHaveTextContent(/Tom brings the tent 1.*ask Tom first 2/);
  await expect.element(answer()).not.toHaveTextContent(/weather|ENTITY/);
  expect(sent[0]).toContain('brings the tent');
  // The flag i covers 'TOM' from the question as well as both spellings in the messages.
  expect(sent[0]).not.toMatch(/tom/i);
});

test('with everything twice as large, all buttons stay on the narrowest phone', async () => {
  await page.viewport(320, 700);
  document.documentElement.style.fontSize = '200%';
  await show();
  await expect.element(button('Ask Osmire')).toBeInTheDocument();
  const outside = [...document.querySelectorAll('[role="dialog"] button')].filter((each) => {
    const { left, right } = each.getBoundingClientRect();
    // A button from 300 to 321 pixels counts as outside, even if most of it can be seen.
    return left < 0 || right > 320;
  });
  // Restored before the assertion, so that its failure does not leave the next tests with doubled
  // text on a narrow page.
  document.documentElement.style.fontSize = '';
  await page.viewport(1280, 800);
  expect(outside.map(({ textContent }) => textContent)).toEqual([]);
});

test('a request waits for consent, which is for this conversation alone, and runs once', async () => {
  useAiSettingsStore.getState().setEnabled(false);
  // The request is there from the first render but cannot run yet. Its id must differ from 0,
  // which the component takes as nothing run so far.
  await show({ id: 5, mode: 'decisions', question: 'trail' });
  await button('Allow AI for this chat').click();
  await expect.element(answer()).toHaveTextContent(/We decided on the upper trail 1/);
  const { allowAllDialogs, e2eeConsent } = useAiSettingsStore.getState();
  expect([allowAllDialogs, Object.keys(e2eeConsent)]).toEqual([false, [String(dialogId)]]);
  await button('Summary').click();
  await expect.element(answer()).not.toBeInTheDocument();
  // Giving consent and changing the mode both render again, and neither may send the same request
  // a second time.
  expect(questions()).toBe(1);

  await button('Generate').click();
  await expect.element(answer()).toBeVisible();
  // Consent counts after the answer too: taking it back removes what is already shown.
  useAiSettingsStore.getState().revokeE2eeConsent(dialogId);
  await expect.element(answer()).not.toBeInTheDocument();
});

test('a question is not asked again by going to another conversation and back', async () => {
  // The first render passes no argument, so the default makes it conversation 7.
  const { result, rerender, act } = await renderHook((id: number | undefined = 7) =>
    useAssistantRequest(id),
  );
  await act(() => result.current.ask('Where is the key?'));
  expect(result.current).toMatchObject({
    isOpen: true,
    request: { question: 'Where is the key?' },
  });
  // Going to 8 resets the state, and coming back to 7 must not bring the old request to life.
  for (const id of [8, 7]) {
    await rerender(id);
    expect(result.current).toMatchObject({ isOpen: false, request: null });
  }
});

test('Stop keeps what is there', async () => {
  await show();
  await button('Tasks').click();
  // The pause between the pieces leaves time to press Stop after 'Buy' and before the rest.
  await setNextAnswer(['Buy', ' the tickets', ' today'], { pause: 700 });
  await button('Generate').click();
  await expect.element(answer()).toHaveTextContent(/Buy/);
  await button('Stop').click();
  await expect.element(page.getByText('Stopped. You can try again.')).toBeVisible();
  await expect.element(answer()).toHaveTextContent(/Buy/);
  // A stopped answer is only a part, so no cards can be made of it.
  await expect.element(button('Review and add tasks to a board')).not.toBeInTheDocument();
  await expect.element(button('Generate')).toBeEnabled();
});

test('an answer that breaks off says so, and can be asked for again by keyboard', async () => {
  await show();
  await setNextAnswer(['The trail'], { breaksOff: true });
  await field().fill('Which trail?');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent(/was interrupted/);
  await expect.element(answer()).toHaveTextContent(/The trail/);
  // The field was disabled during the run and lost the focus; the second Enter works only if it
  // was given back.
  await expect.element(field()).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(answer()).toHaveTextContent(/upper trail/);
  await expect.element(field()).toHaveValue('Which trail?');
});

test('without a provider nothing can be asked until it is back', async () => {
  const path = '/api/advisor/status';
  // Just one request is refused, so pressing 'Try again' gets a real answer.
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 500, times: 1 } });
  await show();
  await expect.element(page.getByText('Could not check AI availability.')).toBeVisible();
  // A summary needs no typed question, which leaves the status as the only reason for the disabled
  // button.
  await button('Summary').click();
  await expect.element(button('Generate')).toBeDisabled();
  await button('Try again').click();
  await expect.element(button('Generate')).toBeEnabled();
});

test('marks become numbered links to what the answer was given', () => {
  const known = new Set(Array.from({ length: 20 }, (_, place) => place + 1));
  // Holds a mark straight after an exclamation mark, a repeated one, one for an unknown message,
  // and one that has only begun.
  const said = 'Yes![m7] No [m3][m7], [m99] and [m';
  const sources = findSources(said, known);
  expect(sources).toEqual([7, 3]);
  // The space after 'Yes!' keeps the link from being read as an image. Both marks of message 7 get
  // number 1, and dropping [m99] leaves two spaces.
  expect(linkSources(said, sources)).toBe(
    'Yes! [1](#osmire-message-7) No [2](#osmire-message-3)[1](#osmire-message-7),  and ',
  );
  // A row of marks goes together with its commas and the space before it, so the full stop follows
  // 'nine' directly.
  expect(withoutSources('At nine [m3], [m7].\n- Tea [m3][m7]')).toBe('At nine.\n- Tea');
  const all = Array.from(known, (id) => `[m${id}]`).join('');
  // All 20 marks are known, but the list ends at 16.
  expect(findSources(all, known)).toHaveLength(16);
});

// The last question contains none of the signs and falls back to 'ask'.
test.for([
  ['Search the address', 'find'],
  ['What have I missed?', 'missed'],
  ['چه تصمیمی گرفتیم؟', 'decisions'],
  ['my to-do list', 'tasks'],
  ['When do we meet?', 'ask'],
])('"%s" asks to %s', ([question = '', mode]) => {
  expect(classifyAssistantQuestion(question)).toBe(mode);
});
