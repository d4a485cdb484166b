/*
 * Checks the words by which steps are shown, and the way of a workflow out to a file and back. The
 * file test replaces the browser's clicks and object URLs, so export and choice run without a real
 * download or dialog.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createStep } from '@/bots/workflow/graph';
import { botTemplates } from '@/bots/workflow/templates';
import type { StepType, WorkflowDefinition } from '@/contract/botWorkflow';
import { stepNames } from './stepNames';
import { stepSummary } from './stepSummary';
import { chooseWorkflow, exportWorkflow, readWorkflow } from './workflowFiles';

// The spies sit on shared prototypes and on URL, so one left behind would answer clicks in the
// next test.
afterEach(() => vi.restoreAllMocks());

// Each row lays its config over the defaults of a new step. An explicit undefined overwrites a
// default, which makes stepSummary find its own fallback. 'toString' and 'constructor' exist on
// every plain object, so a careless table lookup would find a function; and Number() throws on an
// object whose toString is null.
test.each<[StepType, object, string]>([
  ['trigger', { kind: 'command', command: 'help' }, '/help'],
  ['trigger', { kind: 'schedule' }, 'schedule'],
  ['reply', { text: '' }, 'Write a reply'],
  ['question', { prompt: 'How many?' }, 'How many?'],
  ['condition', { operator: undefined, value: 'price' }, 'contains price'],
  ['delay', { seconds: undefined }, 'Wait 0 seconds'],
  // What a file may hold.
  ['trigger', { kind: 'toString' }, 'toString'],
  ['condition', { operator: 'constructor', value: null }, 'constructor '],
  ['delay', { seconds: { toString: null } }, 'Wait 0 seconds'],
  ['web', {}, 'Search public websites or read a public page, with source links.'],
])('a step of the type %s with %o reads “%s”', (type, config, summary) => {
  const step = createStep(type, 0);
  expect(stepSummary({ ...step, config: { ...step.config, ...config } })).toBe(summary);
});

// The two replies share a title and get their text added, between marks that isolate its writing
// direction. The question has its title to itself and stays bare.
test('steps with the same title are told apart where one of them is chosen', () => {
  const reply = (text: string) => ({ ...createStep('reply', 0), config: { text } });
  const nodes = [reply('Hello'), reply('Good-bye'), createStep('question', 0)];
  expect([...stepNames({ v: 1, nodes, edges: [] }).values()]).toEqual([
    'Send message · \u2068Hello\u2069',
    'Send message · \u2068Good-bye\u2069',
    'Ask a question',
  ]);
});

/** The next file dialog is answered with this file. */
function choose(file: File | null): void {
  // Answers one click only, and within the click itself, so the code under test must have its
  // listeners on the field before it clicks.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementationOnce(function (this: unknown) {
    const field = this as HTMLInputElement;
    // A file field accepts nothing but a FileList, and a DataTransfer can make one.
    const transfer = new DataTransfer();
    if (file !== null) transfer.items.add(file);
    field.files = transfer.files;
    field.dispatchEvent(new Event(file === null ? 'cancel' : 'change'));
  });
}

test('a workflow survives its file, and other files are refused', async () => {
  const [flow] = botTemplates(true).map((template) => template.flow) as [WorkflowDefinition];
  let saved: Blob | undefined;
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    // Keeps the exported blob, which is then handed back as the chosen file.
    saved = blob as Blob;
    return 'blob:none';
  });
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => undefined);
  exportWorkflow('my_helper', flow);
  choose(new File([saved as Blob], 'my_helper.json'));
  expect(await readWorkflow((await chooseWorkflow()) as File)).toEqual(flow);

  choose(null);
  expect(await chooseWorkflow()).toBeNull();
  // The last one is a valid workflow followed by spaces, which JSON permits, so only its length of
  // 64,001 characters can be the reason to refuse it.
  for (const content of ['no JSON', '{"v":1}', JSON.stringify(flow).padEnd(64_001)]) {
    await expect(readWorkflow(new File([content], 'other.json'))).rejects.toThrow();
  }
  expect(document.querySelector('input[type=file]')).toBeNull();
});
