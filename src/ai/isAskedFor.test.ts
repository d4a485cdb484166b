/*
 * Checks, in English and Persian, whether a question asks what a named person said, did or wants.
 * Many rows pair a name with the same word used as a season, a verb or the topic.
 */
import { expect, test } from 'vitest';
import { isAskedFor } from './isAskedFor';

test.for([
  ['what did rose| say?', true],
  ['So what does may| want from us', true],
  ['What has hope| done about the tent?', true],
  ['What did my mom| say?', true],
  ['What did the| landlord say?', false],
  ['What did the landlord| say?', true],
  ['When does summer| begin?', false],
  ['what did we hope| for?', false],
  ['What price| did Omid say?', false],
  ['«امید| چی گفت؟»', true],
  ['خاله شیرین| چی گفته؟', true],
  ['آرزو| درباره‌ی بهار چه می‌خواهد؟', true],
  ['آرزو درباره‌ی بهار| چه می‌خواهد؟', false],
  ['درباره‌ی بهار| چی گفت؟', false],
  ['آرزو| چی می‌خواست؟', true],
  ['سلام، دیروز امید| چی گفت؟', true],
  ['آرزو دیروز به امید| چی گفت؟', false],
  ['هدیه| چی می‌خوای؟', false],
  ['هدیه| چی می‌خواستی؟', false],
  ['بهار| چی بپوشیم؟', false],
] as const)('“%s” asks what they did: %s', ([question, isAsked]) => {
  // The bar marks where the name ends. The second part keeps its leading space, which the patterns
  // require.
  const [first = '', rest = ''] = question.split('|');
  expect(isAskedFor(first, rest)).toBe(isAsked);
});
