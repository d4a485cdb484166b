import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import ExecutiveAdvisor from '@/advisor/workspace/ExecutiveAdvisor';
import { apiPatch, apiPost, apiPut } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import type { AdvisorStreamRequest } from '@/contract/ai';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import type { Board } from '@/contract/boards';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { addTestMessages, createTestChannel, createTestDialog } from '@/testing/conversations';
import { registerTestAccount, signInNewAccount } from '@/testing/people';

let userId = 0;
let saved = 0;
let omid = 0;

beforeEach(async () => {
  omid = (await registerTestAccount({ displayName: 'Omid Karimi' })).id;
  userId = (await signInNewAccount()).id;
  await apiPut('/api/ai/account-preferences', {
    enabled: true,
    consentVersion: AI_CONSENT_VERSION,
  });
  saved = await createTestDialog(userId);
  queryClient.clear();
  useAiSettingsStore.getState().grantAllE2eeConsent();
});

const show = () =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ExecutiveAdvisor dialogId={saved} initialPrompt="" />
      </MemoryRouter>
    </QueryClientProvider>,
  );

/** The requests for answers, as they leave the device. */
function watchQuestions(): AdvisorStreamRequest[] {
  const sent: AdvisorStreamRequest[] = [];
  const { fetch } = window;
  window.fetch = (input, init) => {
    if (String(input).endsWith('/api/advisor/stream')) sent.push(JSON.parse(String(init?.body)));
    return fetch(input, init);
  };
  return sent;
}

async function ask(question: string) {
  await page.getByRole('textbox', { name: 'Ask Osmire AI' }).fill(question);
  await userEvent.keyboard('{Enter}');
}

test('what leaves the device names nobody, and every source in it can be opened', async () => {
  const dialogId = await createTestChannel([omid, userId], 'Harbour Club');
  const long = `We decided to meet Leila Azad at the north gate. ${'It is a long way. '.repeat(50)}`;
  const [messageId] = await addTestMessages(dialogId, omid, [long]);
  const { board } = await apiPost<{ board: Board }>('/api/boards', {
    title: 'Winter Trip',
    color: 'teal',
    template: 'simple',
    language: 'en',
  });
  const operation = {
    type: 'addCard',
    listId: board.lists[0]?.id,
    title: 'Buy a tent',
    dueDate: '2020-03-04',
  };
  await apiPatch(`/api/boards/${board.id}`, { version: board.version, operation });

  const sent = watchQuestions();
  await show();
  await ask('What did we decide, and which tasks are overdue?');
  await expect.element(page.getByRole('link', { name: 'Winter Trip' })).toBeVisible();

  const [request] = sent;
  const all = JSON.stringify(request);
  for (const name of ['Omid', 'Leila', 'Harbour', 'Winter']) expect(all).not.toContain(name);
  const context = JSON.parse(request?.context ?? '');
  expect(context.languageDirective).toBe('Answer naturally in English.');
  expect(context.boardMemories[0]).toMatchObject({
    url: `/chat/boards/${board.id}`,
    dueAt: '2020-03-04T12:00:00.000Z',
    excerpt: expect.stringContaining('Status: Open; List: '),
  });
  const lines = context.recentConversationsHistory.flatMap(
    ({ recentMessages }: { recentMessages: string[] }) => recentMessages,
  );
  expect(lines).toEqual([
    expect.stringMatching(
      new RegExp(`^\\[[\\d-]+T.+Z\\] .+ \\[source: /chat/${dialogId}\\?message=${messageId}\\]$`),
    ),
  ]);
});
