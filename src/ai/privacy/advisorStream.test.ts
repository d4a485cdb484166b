import { beforeEach, expect, test } from 'vitest';
import { createSavedMessages } from '@/messaging/api/dialogs';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { scriptNextAnswer } from '@/testing/assistant';
import { signInNewAccount } from '@/testing/people';
import type { StreamScript } from '../../../server/eventStream';
import { streamAdvisorAnswer } from './advisorStream';

let dialogId = 0;
const line = (event: object) => `data: ${JSON.stringify(event)}\n`;
const done = line({ done: true });

async function ask(script: StreamScript, onUpdate: (answer: string) => void = () => undefined) {
  await scriptNextAnswer(script);
  const question = { dialogId, sourceDialogIds: [], prompt: 'Why?', context: '' };
  return streamAdvisorAnswer({ ...question, history: [], commitmentIds: [] }, onUpdate);
}

beforeEach(async () => {
  await signInNewAccount();
  ({ dialogId } = await createSavedMessages());
  useAiSettingsStore.getState().enableForDialog(dialogId);
});

test('an answer grows piece by piece, also where a piece ends within a letter', async () => {
  const [first, second, ...rest] = new TextEncoder().encode(line({ token: 'é' }).slice(15));
  const updates: string[] = [];
  const chunks = [
    `: hello\n${line({ token: 'One' })}${line({ token: ' two' })}`,
    line({ token: '' }).slice(0, 15),
    [first as number],
    [second as number, ...rest],
    `${line({ token: '.' })}${done}${line({ token: 'more' })}`,
  ];
  const answer = await ask({ chunks, pause: 30 }, (each) => updates.push(each));
  expect(answer).toBe('One twoé.');
  expect(updates).toEqual(['One two', 'One twoé', 'One twoé.']);
});

test.for([
  ['that breaks off', [line({ token: 'One' }), done.trimEnd()], /interrupted/],
  ['that says nothing', [line({ token: ' ' }), done], /empty response/],
  ['that reports an error', [line({ token: 'One' }), line({ error: 'busy' })], /could not finish/],
  ['that is damaged', [line({ token: 'One' }), 'data: {"tok\n'], /could not finish/],
  ['without an end', [line({ token: 'x'.repeat(200_001) }), done], /too large/],
] as const)('an answer %s is a failure', async ([, chunks, message]) => {
  await expect(ask({ chunks: [...chunks] })).rejects.toThrow(message);
});

test('nobody reads on once consent is taken back', async () => {
  const chunks = [line({ token: 'One' }), line({ token: ' two' }), done];
  const updates: string[] = [];
  const asked = ask({ chunks, pause: 50 }, (answer) => {
    updates.push(answer);
    useAiSettingsStore.getState().revokeE2eeConsent(dialogId);
  });
  await expect(asked).rejects.toMatchObject({ name: 'AbortError' });
  // A busy browser may hand over two pieces at once.
  expect(updates).toHaveLength(1);
});
