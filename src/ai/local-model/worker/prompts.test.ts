/*
 * Checks the prompt for suggestions through buildPrompt, and how formatTranscript shortens a
 * conversation. The expected texts pin the exact wording and order of the parts, so a change to
 * the prompt has to be made here too.
 */
import { expect, test } from 'vitest';
import type { SuggestRequest } from '@/ai/local-model/workerMessages';
import { buildPrompt, formatTranscript } from './prompts';

/**
 * Out of range on purpose: a count of 9 is cut to 4, and a locale of one control character and a
 * space cleans up to nothing, which gives "und".
 */
const request: SuggestRequest = {
  dialogId: 5,
  mode: 'reply',
  tone: 'formal',
  level: 2,
  count: 9,
  locale: '\u0007 ',
  context: [],
};

const ask = (changes: Partial<SuggestRequest>) =>
  buildPrompt({ ...request, ...changes, feature: 'suggest' }).map(({ content }) => content);

test('a suggestion is asked for with what is known, and nothing else', () => {
  const [rules, data] = ask({});
  expect(rules).toContain('exactly 4 distinct, short options');
  expect(data).toBe(
    'Locale hint: und\n\nRecent conversation: unavailable\n\nProduce the JSON now.',
  );
  const context = [
    { role: 'them', text: 'Hi\u0000!' },
    { role: 'me', text: '🙂'.repeat(300) },
  ] as const;
  // The 300 emoji fit the 420 characters of a transcript line but not the 260 of a style sample.
  // Each is two units long in a string, so this also shows that limits count whole characters.
  const [ruleForOne, more] = ask({ count: 1, draft: 'On my way', context: [...context] });
  expect(ruleForOne).toContain('exactly 1 distinct, short option.');
  expect(more).toContain('THEM: Hi!\nME: 🙂');
  expect(more).toContain(`User style samples:\n- ${'🙂'.repeat(260)}\n\nCurrent draft:\nOn my way`);
});

test('a long conversation keeps its end', () => {
  const context = Array.from({ length: 30 }, (_, place) => ({
    role: 'them' as const,
    text: `${place} ${'x'.repeat(500)}`,
  }));
  // Of 30 messages the last 12 remain, 18 to 29. Their lines have 6 + 420 characters, with line
  // breaks 5123 in all, of which the last 3600 are kept.
  const transcript = formatTranscript({ context });
  expect(transcript).toHaveLength(3600);
  expect(transcript).toContain('THEM: 29 x');
  expect(transcript).not.toContain('THEM: 17 x');
  expect(formatTranscript({ context: [{ role: 'them', text: ' ' }] })).toBe('');
});
