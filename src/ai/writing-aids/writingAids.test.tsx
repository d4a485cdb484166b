/*
 * Checks the AI writing aids in a real browser: joining a suggestion to a draft, choosing which
 * messages go along as context, the panel, inline completion and the consent offer. Before each
 * test two accounts are registered and a direct dialog is made between them; `me` and `dialogId`
 * hold the result for the helpers. `load` puts messages into the store, `watchSuggestions` records
 * what is sent, and `show` renders the panel. A test grants consent itself, through the panel or
 * the settings store, before it expects a suggestion.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { AiSuggestRequest } from '@/contract/ai';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import type { ChatMessage } from '@/contract/messages';
import { toCurrentUser } from '@/contract/users';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { useAuthStore } from '@/session/authStore';
import { createTestDialog } from '@/testing/conversations';
import { testMessage } from '@/testing/messages';
import { serve } from '@/testing/network';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { AiWritingPanel } from './AiWritingPanel';
import { collectAiContext, hasReadableContext } from './aiContext';
import { ChatAiAccessPrompt } from './ChatAiAccessPrompt';
import { composeSuggestion } from './composeSuggestion';
import { useInlineCompletion } from './useInlineCompletion';

let me = 0;
let dialogId = 0;

beforeEach(async () => {
  const { id: peer } = await registerTestAccount({ displayName: 'سارا احمدی' });
  const account = await registerTestAccount({ aiConsentVersion: AI_CONSENT_VERSION });
  useAuthStore.getState().setAuthenticated(toCurrentUser(account));
  me = account.id;
  dialogId = await createTestDialog(me, peer);
  // Starts from the initial settings with AI switched on, so that a consent or a dismissed offer
  // of one test does not reach the next.
  useAiSettingsStore.setState({ ...useAiSettingsStore.getInitialState(), enabled: true });
  queryClient.clear();
});

function load(...messages: Partial<ChatMessage>[]): void {
  // Ids count from 1 in the order given, which lets a test name a message by its place. The spread
  // comes last, so a message can replace any default, such as the sender 999 with `me`.
  const items = messages.map((message, i) =>
    testMessage({ id: i + 1, dialogId, senderId: 999, ...message }),
  );
  useMessageStore.getState().hydrateCache({
    [dialogId]: { items, hasMore: false, nextBeforeId: null, loaded: true, syncedAt: Date.now() },
  });
}

/** The requests for suggestions, as they leave the device. */
function watchSuggestions(): AiSuggestRequest[] {
  const requests: AiSuggestRequest[] = [];
  // Taken before the spy is set; afterwards `window.fetch` is the mock, which would call itself
  // without end.
  const { fetch } = window;
  vi.spyOn(window, 'fetch').mockImplementation((input, init) => {
    // Recorded before the request goes out, so it counts even when its answer fails.
    if (String(input).includes('/api/ai/suggest')) requests.push(JSON.parse(String(init?.body)));
    return fetch(input, init);
  });
  // The array goes on filling after it is returned: tests poll its length.
  return requests;
}

const show = (draft: string, onUse: (text: string) => void) =>
  render(
    <QueryClientProvider client={queryClient}>
      <AiWritingPanel
        open
        onClose={() => undefined}
        dialogId={dialogId}
        dialogType="direct"
        draft={draft}
        onUse={onUse}
      />
    </QueryClientProvider>,
  );

afterEach(() => {
  // `load` numbers messages from 1 in each test, so ids hidden in one test would hide messages in
  // another.
  useHiddenMessagesStore.getState().clear();
  vi.restoreAllMocks();
});

// A continuation is trimmed and joined with one space, but punctuation, Persian too, follows the
// draft directly. A suggestion that repeats the draft, whatever its capitals, replaces it instead
// of doubling it, and a blank draft adds nothing. A rewrite takes the place of the draft.
test.each([
  ['continue', 'I think', 'we should go', 'I think we should go'],
  ['continue', 'I think', ', maybe', 'I think, maybe'],
  ['continue', 'I think', 'i think we should go', 'i think we should go'],
  ['continue', 'I think ', ' we go ', 'I think we go'],
  ['continue', ' ', 'we go', 'we go'],
  ['continue', 'فکر می‌کنم', '؟', 'فکر می‌کنم؟'],
  ['rewrite', 'I think', ' Let us go ', 'Let us go'],
] as const)('to %s “%s” with “%s” gives “%s”', (mode, draft, suggestion, text) => {
  expect(composeSuggestion(mode, draft, suggestion)).toBe(text);
});

test('AI gets what was read here and can be seen, and nothing without consent', () => {
  load(
    { content: 'Hello' },
    { content: 'Write to ada@example.com' },
    { type: 'image', content: '' },
    { isDeleted: true, content: 'gone' },
    { e2eeEncrypted: true, e2eeProtocol: 'OMR1', content: 'never opened' },
    { content: 'Deleted for me alone' },
    { type: 'image', content: '' },
    { content: 'It was ||the butler||, `a || b || c`' },
    { senderId: me, content: 'On my way' },
  );
  // By their place in `load`, 6 is the text deleted for me alone and 7 the second image; the first
  // image, 3, stays visible.
  useHiddenMessagesStore.getState().merge([6, 7]);
  expect(collectAiContext(dialogId)).toEqual([]);
  useAiSettingsStore.getState().grantE2eeConsent(dialogId);
  // Messages 4 to 7 drop out as deleted, encrypted or hidden. Of the five left (1, 2, 3, 8, 9) the
  // newest four are expected, so “Hello” is missing. Bars inside code are no spoiler and stay as
  // they are.
  expect(collectAiContext(dialogId)).toEqual([
    { role: 'them', text: 'Write to ada@example.com' },
    { role: 'them', text: '[photo]' },
    { role: 'them', text: 'It was [Spoiler], `a || b || c`' },
    { role: 'me', text: 'On my way' },
  ]);
  // The limit counts from the newest message. What is left here is my own, and that alone does not
  // count as readable context.
  expect(collectAiContext(dialogId, 1)).toEqual([{ role: 'me', text: 'On my way' }]);
  expect(hasReadableContext(collectAiContext(dialogId, 1))).toBe(false);
});

test('the panel asks for consent, then once for the last tone that was tried', async () => {
  load({ content: 'Shall we meet at nine?' });
  const requests = watchSuggestions();
  const onUse = vi.fn();
  await show('', onUse);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('Allow for this chat');
  await expect.element(page.getByText('Option 1')).toBeVisible();
  await expect.element(page.getByText('Answering “Shall we meet at nine?”')).toBeVisible();
  // The draft is empty, so there is nothing to rewrite.
  await expect.element(page.getByRole('button', { name: 'Rewrite' })).toBeDisabled();
  // At once: a busy machine would take longer between two presses than the panel waits.
  for (const name of ['Formal', 'Funny']) {
    // React listens at the root of the tree, so the event has to bubble to reach the button's
    // handler.
    page
      .getByRole('button', { name, exact: true })
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  }
  await expect.poll(() => requests.length).toBe(2);
  // The length alone would not show which tone was dropped: had “Formal” been sent, it would stand
  // second here.
  expect(requests.map(({ mode, tone }) => [mode, tone])).toEqual([
    ['reply', 'myTone'],
    ['reply', 'funny'],
  ]);
  await expect.element(page.getByText('Option 1')).toBeVisible();
  await page.getByRole('button', { name: 'Use draft' }).first().click();
  expect(onUse).toHaveBeenCalledWith(expect.stringMatching(/\S/));
});

test('a draft is rewritten with its own numbers and names, which AI never sees', async () => {
  load({ content: 'سارا says hello' });
  useAiSettingsStore.getState().grantE2eeConsent(dialogId);
  const requests = watchSuggestions();
  const onUse = vi.fn();
  await show('ساعت ۹ زنگ بزن به ۰۹۱۲۱۲۳۴۵۶۷ یا سارا، tom@mail.example', onUse);
  await page.getByRole('button', { name: 'Use draft' }).first().click();
  // The defaults let the checks below fail on their values when no request was recorded, instead
  // of the destructuring throwing.
  const { draft = '', context = [] } = requests[0] ?? {};
  // The phone number, the name and the mail address each become a placeholder, while the short
  // number stays readable as 9. The group catches the second placeholder, the one for the name.
  const [, name] =
    /^ساعت 9 زنگ بزن به \[ENTITY_\w+\] یا (\[ENTITY_\w+\])، \[ENTITY_\w+\]$/.exec(draft) ?? [];
  // The same name has the same placeholder in the draft and in the messages; otherwise the two
  // could not be related to each other.
  expect(context).toEqual([{ role: 'them', text: `${name} says hello` }]);
  // The originals are back in their own spelling, with ۹ although 9 was sent. Other text may stand
  // around them.
  expect(onUse.mock.lastCall?.[0]).toContain(
    'ساعت ۹ زنگ بزن به ۰۹۱۲۱۲۳۴۵۶۷ یا سارا، tom@mail.example',
  );
});

test('a suggestion says whom it has left out', async () => {
  load();
  useAiSettingsStore.getState().grantE2eeConsent(dialogId);
  // A fixed answer without the name from the draft, so that something is certain to be left out.
  serve('/api/ai/suggest', () => ({ suggestions: ['I am late.'] }));
  await show('tell سارا that I am late', () => undefined);
  // U+2068 is an invisible mark that isolates the direction of the text after it; the name matches
  // with or without it.
  await expect.element(page.getByText(/^Left out: \u2068?سارا/)).toBeVisible();
  serve('/api/ai/suggest');
});

test('a lost connection is told in words for people, and the next try helps', async () => {
  useAiSettingsStore.getState().grantE2eeConsent(dialogId);
  // Enough lost answers that a few silent repeats would not hide the failure from the panel.
  await controlServer({ fault: { path: '/api/ai/suggest', kind: 'lose-answer', times: 9 } });
  await show('i come', () => undefined);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Check your connection');
  // The fault may have losses left, which would otherwise hit the next try as well.
  await controlServer({ clear: true });
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByRole('button', { name: 'Use draft' }).first()).toBeVisible();
});

test('a sentence is continued when somebody asks, and what is typed takes that away', async () => {
  // One object for all renders, so that its identity does not change when only the typed text
  // does.
  const access = { enabled: true, allowed: true, checking: false, online: true };
  useAiSettingsStore.getState().grantE2eeConsent(dialogId);
  const { result, rerender, act } = await renderHook(
    (typed?: { value: string }) =>
      useInlineCompletion({ dialogId, value: typed?.value ?? '', enabled: true, access }),
    { initialProps: { value: 'Maybe' } },
  );
  // One word is too little to go on: the hook answers with a hint instead of a suggestion.
  await act(() => result.current.requestNow('Maybe'));
  expect(result.current.error).toBe('Type a few words to get a suggestion.');
  await rerender({ value: 'I will be there' });
  // New text clears the hint but asks for nothing by itself; a request starts with `requestNow`.
  expect(result.current).toMatchObject({ ghost: null, error: null, pending: false });
  await act(() => result.current.requestNow('I will be there'));
  expect(result.current.pending).toBe(true);
  await expect.poll(() => result.current.ghost).toMatch(/\S/);
  const { ghost } = result.current;
  // A single typed character is enough to drop the suggestion, since it was made for the text
  // before it.
  await rerender({ value: 'I will be there!' });
  expect(result.current.ghost).toBeNull();
  await act(() => result.current.requestNow('I will be there!'));
  await expect.poll(() => result.current.ghost).toMatch(/\S/);
  // The suggestion itself carries no leading space; `accept` puts one between it and the typed
  // text.
  expect(result.current.accept()).toBe(`I will be there! ${result.current.ghost}`);
  // Shows that the first suggestion was really there when typing removed it.
  expect(ghost).not.toBeNull();
  // Consent for this dialog has not become consent for all of them.
  expect(useAiSettingsStore.getState().allowAllDialogs).toBe(false);
});

test('the offer of AI in a conversation goes with a “no” for this conversation', async () => {
  await render(
    <QueryClientProvider client={queryClient}>
      <ChatAiAccessPrompt dialogId={dialogId} />
    </QueryClientProvider>,
  );
  const offer = page.getByRole('button', { name: 'Allow AI in this chat' });
  await offer.click();
  await page.getByRole('button', { name: 'Not now' }).click();
  await expect.element(offer).not.toBeInTheDocument();
  const { setEnabled, dismissedPrompt } = useAiSettingsStore.getState();
  // The refusal is kept under the id of the dialog, so it says nothing about others.
  expect(dismissedPrompt).toEqual({ [dialogId]: true });
  // Switching AI off and on again forgets the refusal, and the offer returns without a new render
  // from the test.
  setEnabled(false);
  setEnabled(true);
  await expect.element(offer).toBeVisible();
});
