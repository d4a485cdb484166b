/*
 * Checks which first words turn a text into a question, and what is left of it once they are cut
 * off.
 */
import { expect, test } from 'vitest';
import { questionToAdvisor, questionToAssistant } from './addressee';

test.each([
  ['@osmire: what did I miss?', 'what did I miss?'],
  ['@Osmire , tasks', 'tasks'],
  ['@osmire', ''],
  ['@osmirefan hello', null],
  ['Ask @osmire', null],
])('“%s” asks the assistant %j', (text, question) => {
  expect(questionToAssistant(text)).toBe(question);
});

test.each([
  ['@ai what now', 'what now'],
  ['@OsmireAdvisor plan my day', 'plan my day'],
  ['@aim high', null],
  ['@ai: what', null],
])('“%s” asks the advisor %j', (text, question) => {
  expect(questionToAdvisor(text)).toBe(question);
});
