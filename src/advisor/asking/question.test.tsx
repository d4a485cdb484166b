/*
 * Drives the whole advisor screen in a browser against a test server and checks what a question
 * takes along, which earlier turns follow it, and where its words end up when the answer breaks
 * off, is stopped or is left behind. Before each test a fresh account signs in, and the ids it
 * needs land in three shared variables. A test then renders the screen, types a question and waits
 * for the page or the ask state to show the result. Tests that look at requests wrap
 * `window.fetch` first, so the wrapper has to stand before the question is asked.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '@/advisor/memory/liveFeature';
import { activeSession } from '@/advisor/chats/chatStore';
import { changeStoredChats } from '@/advisor/chats/storedChats';
import { selectionProblems } from '@/advisor/memory/sources/selectionProblems';
import ExecutiveAdvisor from '@/advisor/workspace/ExecutiveAdvisor';
import { apiGet, apiPatch, apiPost, apiPut } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { AdvisorStreamRequest } from '@/contract/ai';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import type { Board } from '@/contract/boards';
import type { ReminderRecord } from '@/contract/reminders';
import { type CurrentUser, toCurrentUser } from '@/contract/users';
import { removeGroupMember } from '@/messaging/api/groups';
import { deleteMessageRest } from '@/messaging/api/messages';
import { saveContact } from '@/messaging/api/people';
import { keptWords } from '@/messaging/drafts/keptWords';
import { forgetTexts } from '@/messaging/store/forgetMessages';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { currentUserId, useAuthStore } from '@/session/authStore';
import { setNextAnswer } from '@/testing/assistant';
import {
  addTestMessages,
  createTestChannel,
  createTestDialog,
  createTestGroup,
} from '@/testing/conversations';
import { openOtherTab } from '@/testing/otherTab';
import { actAs, registerPerson, registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { createReminder } from '@/tools/reminders/reminderService';
import { patchAsk, useAskState } from './askState';
import { bringQuestion } from './typedQuestion';

/**
 * Written anew before each test. The reminder test runs `enterAdvisor` a second time after
 * changing accounts, which replaces `userId` and `saved` but leaves `omid` as it was.
 */
let userId = 0;
let saved = 0;
let omid = 0;

/** Whoever is signed in has agreed to everything. */
async function enterAdvisor(): Promise<void> {
  userId = currentUserId() ?? 0;
  await apiPut('/api/ai/account-preferences', {
    enabled: true,
    consentVersion: AI_CONSENT_VERSION,
  });
  saved = await createTestDialog(userId);
  // The client is one for the whole module, so without this an account could be shown what was
  // fetched for the one before.
  queryClient.clear();
  useAiSettingsStore.getState().grantAllE2eeConsent();
}

// The order counts: `enterAdvisor` takes the id of whoever is signed in, so it must follow the
// sign-in.
beforeEach(async () => {
  omid = (await registerTestAccount({ displayName: 'Omid Karimi' })).id;
  await signInNewAccount();
  await enterAdvisor();
});

/**
 * It takes the app's own query client and not a new one, so that a refetch started by a test
 * reaches the screen.
 */
const show = (initialPrompt = '') =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ExecutiveAdvisor dialogId={saved} initialPrompt={initialPrompt} />
      </MemoryRouter>
    </QueryClientProvider>,
  );

/** The requests for answers, as they leave the device. */
function watchQuestions(): AdvisorStreamRequest[] {
  // Returned while still empty and filled as requests go out: read it only after a question has
  // been sent.
  const sent: AdvisorStreamRequest[] = [];
  // Taken before the replacement. Looked up inside the wrapper, it would be the wrapper itself,
  // calling itself without end.
  const { fetch } = window;
  window.fetch = (input, init) => {
    if (String(input).endsWith('/api/advisor/stream')) sent.push(JSON.parse(String(init?.body)));
    return fetch(input, init);
  };
  return sent;
}

const field = () => page.getByRole('textbox', { name: 'Ask Osmire AI' });
const answers = () => page.getByRole('article').filter({ hasText: 'Osmire AI' });

/**
 * Resolves once Enter is pressed, not once the answer is there: each test waits for what it needs.
 * `fill` replaces whatever stood in the field.
 */
async function ask(question: string) {
  await field().fill(question);
  await userEvent.keyboard('{Enter}');
}

test('what leaves the device names nobody, and every source in it can be opened', async () => {
  const dialogId = await createTestChannel([omid, userId], 'Harbour Club');
  // With its fifty repetitions the message is over 900 characters long. The last pattern of this
  // test still wants its line to close with the source link, so shortening the words must not cost
  // the link.
  const long = `We decided to meet Leila Azad at the north gate. ${'It is a long way. '.repeat(50)}`;
  const [messageId] = await addTestMessages(dialogId, omid, [long]);
  const { board } = await apiPost<{ board: Board }>('/api/boards', {
    title: 'Winter Trip',
    color: 'teal',
    template: 'simple',
    language: 'en',
  });
  // A day long past makes the card overdue. It has no time of day, and is expected below as noon
  // in UTC.
  const operation = {
    type: 'addCard',
    listId: board.lists[0]?.id,
    title: 'Buy a tent',
    dueDate: '2020-03-04',
  };
  await apiPatch(`/api/boards/${board.id}`, { version: board.version, operation });

  // The same person now goes by a second name. The question uses both, and neither may leave the
  // device.
  await saveContact({ userId: omid, alias: 'Grandpa' });

  const sent = watchQuestions();
  await show();
  await ask('What did omid decide with grandpa, and which tasks are overdue?');
  // Waits for the answer, and shows that real names return on the screen: the link bears the
  // board's title, which the request itself must not contain.
  await expect.element(page.getByRole('link', { name: 'Winter Trip' })).toBeVisible();

  const [request] = sent;
  const all = JSON.stringify(request);
  // Searches the request as one text, so a name is found in the prompt, the context or the history
  // alike, in capitals or not.
  expect(all).not.toMatch(/omid|karimi|grandpa|leila|harbour|winter/i);
  // The context is a JSON text inside the JSON request, hence parsed a second time. A missing one
  // becomes an empty text, on which the parser throws and the test fails.
  const context = JSON.parse(request?.context ?? '');
  expect(context.languageDirective).toBe('Answer naturally in English.');
  expect(Date.now() - Date.parse(context.referenceDate)).toBeLessThan(60_000);
  expect(context.boardMemories[0]).toMatchObject({
    url: `/chat/boards/${board.id}`,
    dueAt: '2020-03-04T12:00:00.000Z',
    excerpt: expect.stringContaining('Status: Open; List: '),
  });
  const lines = context.recentConversationsHistory.flatMap(
    ({ recentMessages }: { recentMessages: string[] }) => recentMessages,
  );
  // The first mask in the prompt. Without one, the word "nobody" takes its place, which the check
  // for the same mask in the message line cannot find.
  const [asked = 'nobody'] = /\[ENTITY_\w+\]/.exec(request?.prompt ?? '') ?? [];
  // By the name that the app shows, and by all others that the question may have used.
  expect(lines[0]).toMatch(/Z\] \[ENTITY_\w+\](?:≡\[ENTITY_\w+\]){3}: /);
  // With a sign on both sides, the mask must be one of the middle two of four: in A≡B≡C≡D, only B
  // and C would pass. The first place belongs to the name that the app shows.
  expect(lines[0]).toContain(`≡${asked}≡`);
  // Comparing the whole list also proves that no second message went along.
  expect(lines).toEqual([
    expect.stringMatching(
      new RegExp(`^\\[[\\d-]+T.+Z\\] .+ \\[source: /chat/${dialogId}\\?message=${messageId}\\]$`),
    ),
  ]);
});

test('earlier turns go along unless they were made of a conversation that is gone', async () => {
  // `historyFor` drops turns that had board context. With boards off, the lost conversation is the
  // only reason left for a turn to stay behind.
  localStorage.setItem(`osmire.advisor.boards.${userId}`, 'false');
  const gone = await createTestGroup([omid, userId], 'Harbour Club');
  const sent = watchQuestions();
  await show();
  for (const question of ['one', 'two', 'three', 'four']) {
    // The first two answers had the group in their scope, so the third question goes without
    // history. The third was made after the group had gone, so the fourth takes it along.
    if (question === 'three') {
      await removeGroupMember(gone, userId);
      await queryClient.refetchQueries({ queryKey: queryKeys.dialogs });
    }
    await ask(question);
    await expect
      .element(page.getByRole('button', { name: 'Copy' }).nth(sent.length - 1))
      .toBeVisible();
    // The next question should find this turn finished, as it is to be part of its history.
    await expect.poll(() => useAskState.getState().isBusy).toBe(false);
  }
  const questions = sent.map(({ history }) =>
    history.filter(({ role }) => role === 'user').map(({ content }) => content),
  );
  expect(questions).toEqual([[], ['one'], [], ['three']]);
});

test('an answer that could quote a message is no history any more once that is deleted', async () => {
  localStorage.setItem(`osmire.advisor.boards.${userId}`, 'false');
  const dialogId = await createTestChannel([userId], 'Harbour Club');
  const ids = await addTestMessages(dialogId, userId, ['The gate opens at nine', 'Bring a tent']);
  const sent = watchQuestions();
  await show();
  // The prompt is awaited first: right after Enter `isBusy` may still be false from before, and
  // polling it alone could pass too early. The prompt equals the question because these questions
  // hold nothing to mask.
  const askAndWait = async (question: string) => {
    await ask(question);
    await expect.poll(() => sent.at(-1)?.prompt).toBe(question);
    await expect.poll(() => useAskState.getState().isBusy).toBe(false);
  };
  await askAndWait('When does the gate open?');
  await askAndWait('And then?');
  // One question and its answer make two turns.
  expect(sent.at(-1)?.history).toHaveLength(2);
  await deleteMessageRest(ids[0] ?? 0);
  // Deleted on the server and then forgotten in this tab, too: `historyFor` goes by the messages
  // in the local snapshot.
  forgetTexts(ids.slice(0, 1));
  await askAndWait('What else?');
  // The second answer goes as well, though asked about nothing in particular: the messages its
  // history could quote count as its own.
  expect(sent.at(-1)?.history).toEqual([]);
});

test('a line that breaks gives the question back, and leaves nothing in the chat', async () => {
  await show();
  await setNextAnswer(['Half of'], { breaksOff: true });
  await ask('What is new?');
  await expect.element(page.getByRole('alert')).toHaveTextContent('was interrupted');
  await expect.element(field()).toHaveValue('What is new?');
  await expect.element(answers()).not.toBeInTheDocument();
  await setNextAnswer(['All of it']);
  // Nothing is typed again: the question that was given back is sent as it stands.
  await userEvent.keyboard('{Enter}');
  await expect.element(answers()).toHaveTextContent('All of it');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

// What was typed outlives the unmounted screen. The question brought along comes first, then a
// line break, then the older words.
test('a question from the message field leaves what stands half typed here', async () => {
  const first = await show();
  await field().fill('Who brings');
  await first.unmount();
  await show('What is late?');
  await expect.element(field()).toHaveValue('What is late?\nWho brings');
});

test('a question that waits for what was typed before is none of the next account', async () => {
  const next = toCurrentUser(await registerTestAccount());
  const typed = keptWords('advisor');
  // Not awaited yet: it has noted the session of the first account and now waits for the kept
  // words. The account changes in that gap, so it must find its session ended and write nothing.
  const bringing = bringQuestion('What is late?');
  useAuthStore.getState().setAuthenticated(next);
  await bringing;
  expect(keptWords('advisor')).toBe(typed);
});

test.for([
  ['lose-answer', 'Check your connection'],
  ['refuse', 'Osmire AI is unavailable'],
] as const)('a lost connection is no fault of the service: %s', async ([kind, said]) => {
  await show();
  // The screen must have opened before the fault is set, or the failure would hit the opening and
  // not the question.
  await expect.element(field()).toBeVisible();
  await controlServer({ fault: { path: '/api/advisor/status', kind, status: 503, times: 9 } });
  await ask('What is new?');
  await expect.element(page.getByRole('alert')).toHaveTextContent(said);
  await controlServer({ clear: true });
});

test('whoever leaves while the answer arrives finds the question in its chat, but not after "Stop"', async () => {
  const stop = page.getByRole('button', { name: 'Stop generating' });
  const first = await show();
  await setNextAnswer(['Once ', 'upon ', 'a time'], { pause: 400 });
  await ask('Tell me a story');
  await expect.element(answers()).toHaveTextContent('Once');
  await expect.element(field()).toHaveValue('');
  await first.unmount();
  await show();
  await expect.element(field()).toHaveValue('Tell me a story');

  await setNextAnswer(['Once ', 'upon ', 'a time'], { pause: 400 });
  // `fill` overwrites the first question, which had come back to the field.
  await ask('Tell me another');
  await expect.element(answers()).toHaveTextContent('Once');
  await stop.click();
  await expect.element(stop).not.toBeInTheDocument();
  await expect.element(field()).toHaveValue('');
});

test('a question that is being answered in one tab does not come back to the field in another', async () => {
  const tab = openOtherTab();
  const [device, { returnSentQuestion }, { keptWords }] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('./typedQuestion')>('/src/advisor/asking/typedQuestion.ts'),
    tab.load<typeof import('@/messaging/drafts/keptWords')>('/src/messaging/drafts/keptWords.ts'),
  ]);
  // The other tab has its own copies of the modules and so its own session. The `keptWords` loaded
  // above hides the imported one: the check below reads that tab's field.
  device.signIn(useAuthStore.getState().user as CurrentUser);
  await show();
  await setNextAnswer(['Once ', 'upon ', 'a time'], { pause: 1000 });
  await ask('Tell me a story');
  await expect.element(answers()).toHaveTextContent('Once');
  // The asking tab holds the lock of this chat until its answer has ended. The other one gets no
  // lock and leaves the question alone.
  await returnSentQuestion(activeSession()?.id ?? '');
  expect(keptWords('advisor')).toBe('');
  await expect.element(answers()).toHaveTextContent('Once upon a time');
  await expect.element(field()).toHaveValue('');
  tab.close();
});

test('consent taken back in mid-answer stops it, and nothing of it is kept', async () => {
  await show();
  await setNextAnswer(['Once ', 'upon ', 'a time'], { pause: 400 });
  await ask('Tell me');
  await expect.element(answers()).toHaveTextContent('Once');
  useAiSettingsStore.getState().setEnabled(false);
  await expect.element(page.getByRole('heading', { name: /thinking partner/ })).toBeVisible();
  // Longer than the two pieces still to come would take at 400 milliseconds each, so an answer
  // that ran on would have been stored by now.
  await new Promise((resolve) => setTimeout(resolve, 1200));
  // A change that returns the list as it is serves to read what is stored.
  const chats = await changeStoredChats(userId, (all) => all);
  expect(chats.flatMap(({ turns }) => turns)).toEqual([]);
  expect(useAskState.getState()).toMatchObject({
    isBusy: false,
    sent: '',
    streamed: '',
    error: '',
  });
});

test('a proposed reminder is made once, at the minute that was asked for', async () => {
  await actAs(await registerPerson());
  // Again, for the new account: the consent and the saved dialog belonged to the former one.
  await enterAdvisor();
  await show();
  await ask('Remind me tomorrow at 18:05 to buy gas');
  const save = page.getByRole('button', { name: 'Add to Reminders & Calendar' });
  await controlServer({
    fault: { path: '/api/reminders', method: 'POST', kind: 'lose-answer', times: 1 },
  });
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await save.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // Before the second click, which would otherwise still count as offline. Two clicks must end in
  // a single reminder.
  network.mockRestore();
  await save.click();
  await expect.element(page.getByText('Saved ✓')).toBeVisible();
  const { reminders } = await apiGet<{ reminders: ReminderRecord[] }>('/api/reminders');
  const due = new Date();
  // Past the end of a month the date rolls over by itself: the 31st plus one is the 1st.
  due.setDate(due.getDate() + 1);
  due.setHours(18, 5, 0, 0);
  expect(reminders.map(({ due_at }) => new Date(due_at))).toEqual([due]);
});

test('a question that the app has worded makes no reminder of the words that it quotes', async () => {
  await show();
  await createReminder({
    title: 'Remind me tomorrow at 18:05 to buy gas',
    dueAt: new Date(Date.now() + 60_000).toISOString(),
    priority: 'urgent',
  });
  await page.getByRole('button', { name: 'Ideas to try' }).click();
  await page.getByRole('button', { name: /^Urgent: Remind me/ }).click();
  // Only a finished answer makes the missing proposal mean anything; before, it would be missing
  // anyway.
  await expect.element(page.getByRole('button', { name: 'Copy' })).toBeVisible();
  await expect
    .element(page.getByRole('heading', { name: 'Calendar & Reminder Proposal' }))
    .not.toBeInTheDocument();
});

test('beside a selection that is too large stands the way to another one', async () => {
  await show();
  patchAsk({ error: selectionProblems.tooMany });
  await page.getByRole('button', { name: 'Choose conversation context' }).click();
  await expect.element(page.getByRole('dialog', { name: 'Personalize Osmire AI' })).toBeVisible();
});

test('an answer loads no picture, which would tell its server what stands in its address', async () => {
  await show();
  await setNextAnswer(['![Map](https://pics.example/?q=secret)', ' and more', ' of it'], {
    pause: 200,
  });
  const pictures: string[] = [];
  // Notes pictures as they are added, since one that stood there only while the answer was
  // streaming would escape a check at the end.
  const watcher = new MutationObserver(() => {
    for (const { src } of document.querySelectorAll('img')) pictures.push(src);
  });
  watcher.observe(document.body, { childList: true, subtree: true });
  await ask('Show me');
  await expect.element(page.getByRole('link', { name: 'Map' })).toBeVisible();
  await expect.element(answers()).toHaveTextContent('and more of it');
  watcher.disconnect();
  expect(pictures).toEqual([]);
});
