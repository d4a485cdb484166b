/*
 * Checks that answers are still read correctly when the model wraps, breaks off or garbles its
 * JSON.
 */
import { expect, test } from 'vitest';
import type { FeatureRequest } from '@/ai/local-model/workerMessages';
import { parseCategories, readAnswer, stripThinking } from './answers';

test.each([
  ['<think>{"a":1}</think>\n```json\n{"b":2}\n```', '{"b":2}'],
  ['{"b":2}<THINK>and now', '{"b":2}'],
  ['</think> {"b":2}', '{"b":2}'],
])('of %j the answer is %s', (output, answer) => {
  expect(stripThinking(output)).toBe(answer);
});

test('categories hold only messages that exist, each once', () => {
  const category = (name: string, ...messageIds: unknown[]) => ({ name, messageIds });
  // Id 99 is unknown and '2' is a string, so neither counts. The nameless category must not use up
  // message 2, which `About 2` claims later.
  const categories = [
    category(' Trip ', 3, 1, 3, 99, '2'),
    category('Trip again', 1, 3),
    category('  ', 2),
    null,
    ...[2, 4, 5, 6, 7, 8].map((id) => category(`About ${id}`, id)),
  ];
  const found = parseCategories(
    `Here: ${JSON.stringify({ categories })}`,
    [1, 2, 3, 4, 5, 6, 7, 8],
  );
  expect(found[0]).toEqual({ emoji: '🏷️', name: 'Trip', summary: '', messageIds: [1, 3] });
  // `Trip` and these five make six, the maximum, so `About 8` is left out.
  expect(found.map(({ name }) => name).slice(1)).toEqual(
    [2, 4, 5, 6, 7].map((id) => `About ${id}`),
  );
});

test('an answer that is no JSON suggests nothing', () => {
  const request: FeatureRequest = { feature: 'explore-topics', locale: 'en', samples: [] };
  expect(readAnswer(request, 'Sorry!')).toEqual({ topics: [] });
});
