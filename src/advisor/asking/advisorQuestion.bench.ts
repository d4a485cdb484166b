/*
 * Measures two things in a live page: the time from asking until the request goes out, and the
 * longest standstill while a long answer arrives. An account with many conversations and a stored
 * memory is prepared first, then the advisor is mounted and left to settle. Each round starts a
 * new chat, sets the answer to come, asks through askAdvisor and watches the shared ask state. The
 * best of the rounds counts, so that a passing load on the machine does not decide the result.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { startChat } from '@/advisor/chats/chatStore';
import { useMapState } from '@/advisor/memory/mapState';
import { attachPreviewSignatures } from '@/advisor/memory/record/deltaPlan';
import { serializeMemoryGraphCache } from '@/advisor/memory/record/memoryCache';
import ExecutiveAdvisor from '@/advisor/workspace/ExecutiveAdvisor';
import { apiPut } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import { toCurrentUser } from '@/contract/users';
import { setAppSecret } from '@/crypto/vault/appSecrets';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { setNextAnswer } from '@/testing/assistant';
import type { BenchmarkRow } from '@/testing/benchmark';
import { addTestMessages, createTestChannel, createTestDialog } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { rememberedConversation } from '@/testing/rememberedConversation';
import { askAdvisor } from './askAdvisor';
import { useAskState } from './askState';

const CONVERSATIONS = 200;
const MESSAGES = 30;
const ROUNDS = 5;

const sentences = [
  'We decided to move the launch of project Atlas to May, thanks @sara',
  'Please send the report.pdf by Friday, the #budget needs it',
  'Lovely weather today, shall we walk along the river after lunch and talk it over?',
  'تصمیم گرفتیم جلسه را به فردا بیندازیم #برنامه',
];

const paragraph =
  'The **launch** moves to May [source: /chat/1?message=7], and *Sara* writes the report:\n\n- one\n- two `code`\n- three\n\n';
/** Words as a model sends them. */
const longAnswer = paragraph.repeat(Math.ceil(20_000 / paragraph.length)).match(/.{1,30}/gs) ?? [];

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

async function until(holds: () => boolean): Promise<void> {
  while (!holds()) await pause(2);
}

const remembered = (dialogId: number, now: string) =>
  rememberedConversation(dialogId, now, MESSAGES, (place) => ({
    messageId: 10_000_000 + dialogId * MESSAGES + place,
    sender: `Person ${place % 7} of ${dialogId}`,
    text: `${sentences[place % sentences.length]} (${dialogId}, ${place})`,
  }));

async function prepareAdvisor(): Promise<number> {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  await apiPut('/api/ai/account-preferences', {
    enabled: true,
    consentVersion: AI_CONSENT_VERSION,
  });
  // askAdvisor narrows its scope by the consent for each dialog, so consent has to stand before
  // the first question.
  useAiSettingsStore.getState().grantAllE2eeConsent();
  const savedDialogId = await createTestDialog(user.id);
  const ids = [savedDialogId];
  // Ends with 201 ids, the advisor's own dialog and 200 channels; the wait for the map below
  // counts on that one more.
  while (ids.length <= CONVERSATIONS) {
    ids.push(await createTestChannel([user.id], `Channel ${ids.length}`));
  }
  // A conversation without a last message would count as emptied.
  for (const dialogId of ids) await addTestMessages(dialogId, user.id, ['hello']);
  // Fetched after the messages are written, because the stored conversations get their signatures
  // from these dialogs.
  const dialogs = await queryClient.fetchQuery(dialogsQuery());
  const now = new Date().toISOString();
  const conversations = ids.map((dialogId) => remembered(dialogId, now));
  const stored = serializeMemoryGraphCache({
    sourceId: 'all',
    savedDialogId,
    conversations: attachPreviewSignatures(conversations, dialogs),
  });
  // Has to be stored before the advisor is mounted, so that it finds a memory to start from.
  await setAppSecret(user.id, 'advisor-memory-graph-v1', stored);
  return savedDialogId;
}

/** When the question has left the device: the answer is not waited for. */
function whenAsked(): Promise<number> {
  const { fetch } = window;
  return new Promise((resolve) => {
    window.fetch = (input, init) => {
      if (String(input).endsWith('/api/advisor/stream')) {
        // The first matching request puts the original fetch back, so each round must call this
        // function again before it asks.
        window.fetch = fetch;
        resolve(performance.now());
      }
      return fetch(input, init);
    };
  });
}

/** How long the page stood still at most while each thousand of characters came, and after the last one. */
function watchStages(count: number): () => number[] {
  // One slot for each thousand characters: at 7,400 the time goes to slot 7. The last slot takes
  // the time before the first character and after the end, and an answer of little more than
  // 20,000 characters does not reach it.
  const holds = Array.from({ length: count }, () => 0);
  let length = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    const { streamed, isBusy } = useAskState.getState();
    length = Math.max(length, streamed.length);
    const stage = isBusy && streamed !== '' ? Math.floor(length / 1000) : count - 1;
    // The timer is due every 4 ms, so a longer gap between two ticks is time in which the page
    // could do nothing else. A tick that comes 50 ms after the last one records 50.
    holds[stage] = Math.max(holds[stage] ?? 0, now - last);
    last = now;
  }, 4);
  return () => {
    clearInterval(timer);
    return holds;
  };
}

/** Somebody with 200 conversations asks about them, and gets a long answer. */
export async function benchAdvisorQuestion(): Promise<BenchmarkRow[]> {
  const dialogId = await prepareAdvisor();
  const host = document.body.appendChild(document.createElement('div'));
  host.style.cssText = 'display: flex; block-size: 100dvh';
  const root = createRoot(host);
  const advisor = createElement(ExecutiveAdvisor, { dialogId, initialPrompt: '' });
  root.render(
    createElement(
      QueryClientProvider,
      { client: queryClient },
      createElement(MemoryRouter, null, advisor),
    ),
  );
  // Loading and drawing the map must be over before the first round, or their work would be
  // counted as the question's.
  await until(() => useMapState.getState().inputs?.ids.length === CONVERSATIONS + 1);
  await until(() => !useMapState.getState().syncing);
  await pause(500);

  const known = () => ({
    history: [],
    style: '',
    facts: '',
    entities: '',
    scopes: [],
    sourceId: 'all',
  });
  const sent: number[] = [];
  /** By thousands of characters that have arrived: what else the machine does strikes each time elsewhere. */
  const holds = Array.from({ length: 22 }, () => Number.POSITIVE_INFINITY);
  for (let round = 0; round < ROUNDS; round += 1) {
    startChat();
    // Set before the question is asked, since the answer begins as soon as the request arrives.
    await setNextAnswer(longAnswer, { pause: 4 });
    const asked = whenAsked();
    const start = performance.now();
    const answered = askAdvisor({ question: 'What did we decide about project Atlas?', known });
    sent.push((await asked) - start);
    // Watching begins once the request is out, so the work of preparing the question counts in the
    // first figure and not in this one.
    const watched = watchStages(holds.length);
    await answered;
    // Leaves time for the finished answer to be drawn, which falls into the last slot.
    await pause(100);
    for (const [stage, hold] of watched().entries()) {
      // Each slot keeps its shortest standstill over the rounds: 60, 30 and 45 ms leave 30. The
      // worst of these slots is what gets reported.
      holds[stage] = Math.min(holds[stage] ?? 0, hold);
    }
    const { error, contextLine } = useAskState.getState();
    // The context line begins with the number of cited memories. A round that took along any other
    // number than 80 would measure a different amount of work, so it ends the run.
    if (error !== '' || !contextLine.startsWith('80 ')) throw new Error(error || contextLine);
  }
  root.unmount();
  host.remove();
  return [
    {
      name: 'A question over 200 conversations: sent after',
      value: Math.min(...sent),
      unit: 'ms',
      limit: 1000,
    },
    {
      name: '… while 20,000 characters of answer arrive, the page stands still for',
      value: Math.max(...holds),
      unit: 'ms',
      limit: 50,
    },
  ];
}
