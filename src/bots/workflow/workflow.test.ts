/*
 * Checks the workflow functions against the starter templates, which serve both as subject and as
 * sample data. Templates go through the import and the grants; the FAQ flow is rewired and cut;
 * and one valid step is spoiled in a single way at a time to see the import refuse it. The
 * templates are built once and shared by the tests, so a test that changes a flow has to copy it
 * first.
 */
import { expect, test } from 'vitest';
import type { WorkflowDefinition } from '@/contract/botWorkflow';
import { mergeGrants, noGrants, requiredBotGrants } from './grants';
import { connectSteps, createStep, parseWorkflowImport, removeStep } from './graph';
import { workflowVariables } from './steps';
import { botTemplates } from './templates';

const templates = botTemplates(false);
/**
 * The cast hides a missing template: a wrong id gives undefined and fails only where the flow is
 * used.
 */
const flowOf = (id: string) =>
  templates.find((template) => template.id === id)?.flow as WorkflowDefinition;

test('every template passes the import, and names what it has to be allowed', () => {
  for (const { flow } of [...templates, ...botTemplates(true)]) {
    expect(parseWorkflowImport(flow)).toEqual(flow);
  }
  // With nothing granted, the keys are all that a flow needs, in the order in which
  // requiredBotGrants looks.
  const needs = templates.map(({ id, flow }) => [
    id,
    requiredBotGrants(flow, noGrants).map(({ key }) => key),
  ]);
  expect(Object.fromEntries(needs)).toEqual({
    welcome: [],
    lead: ['records'],
    faq: [],
    ai: ['ai'],
    research: ['web', 'ai'],
    search: ['web'],
    schedule: [],
    board: ['board:'],
    webhook: ['records'],
    memory: [],
  });
});

test('granting what is missing leaves nothing missing, and keeps what was there', () => {
  // Copied because the next lines add steps, which would otherwise stay in the shared template.
  const flow = structuredClone(flowOf('research'));
  const read = (url: string) => ({ ...createStep('http', 0), config: { url } });
  // The first address asks for its host without the port. The second has no host, so it asks for
  // nothing.
  flow.nodes.push(read('https://api.example.org:8443/a'), read('no address'));
  const granted = { ...noGrants, hosts: ['other.example.org'] };
  const merged = mergeGrants(granted, requiredBotGrants(flow, granted));
  expect(merged.hosts).toEqual(['other.example.org', 'api.example.org']);
  expect(requiredBotGrants(flow, merged)).toEqual([]);
});

test('connections stay single and never close a loop', () => {
  const faq = flowOf('faq');
  // Moves the Yes exit from the step yes to the step no. The No exit already leads there, and both
  // may share a target.
  const moved = connectSteps(faq, 'check', 'no', 'true');
  expect(moved.edges.filter(({ from }) => from === 'check')).toEqual([
    { from: 'check', to: 'no', branch: 'false' },
    { from: 'check', to: 'no', branch: 'true' },
  ]);
  // The template leads from check to no, so the way back would close a loop.
  expect(() => connectSteps(faq, 'no', 'check')).toThrow('BOT_WORKFLOW_CYCLE');
  // In turn: a step to itself, a step into a trigger, and a step that does not exist.
  for (const [from, to] of [
    ['check', 'check'],
    ['check', 'message'],
    ['check', 'gone'],
  ] as const) {
    expect(() => connectSteps(faq, from, to)).toThrow('INVALID_BOT_CONNECTION');
  }
  // All three edges of the template touch check, so none is left.
  expect(removeStep(faq, 'check').edges).toEqual([]);
});

const [firstStep] = flowOf('welcome').nodes;
/**
 * Without a change this would be accepted, so a refusal comes from the change alone.
 */
const withStep = (change: object) => ({ v: 1, nodes: [{ ...firstStep, ...change }], edges: [] });

test.each([
  ['another version', { ...flowOf('faq'), v: '1' }],
  ['no steps', { v: 1, nodes: [], edges: [] }],
  [
    '41 steps',
    { v: 1, nodes: Array.from({ length: 41 }, (_, i) => createStep('reply', i)), edges: [] },
  ],
  ['an id twice', { v: 1, nodes: [firstStep, firstStep], edges: [] }],
  ['an id that begins with a digit', withStep({ id: '1a' })],
  ['an inherited name as type', withStep({ type: 'toString' })],
  ['a list that reads like a type', withStep({ type: ['reply'] })],
  ['a place off the canvas', withStep({ position: { x: -1, y: 0 } })],
  ['a list as configuration', withStep({ config: [] })],
  ['a number as text', withStep({ config: { text: 5 } })],
  ['a button with a number', withStep({ config: { buttons: [{ label: 'A', value: 1 }] } })],
  [
    'an unknown branch',
    { ...flowOf('faq'), edges: [{ from: 'message', to: 'yes', branch: 'maybe' }] },
  ],
])('an import with %s is refused', (_, value) => {
  expect(() => parseWorkflowImport(value)).toThrow('INVALID_BOT_WORKFLOW');
});

test('an import may hold null and what is not known here', () => {
  // null counts as left out, and minutes is not among the settings that must be text. The unknown
  // field has to come through the copy.
  const odd = withStep({ config: { text: null, buttons: null, minutes: 'often' }, extra: true });
  expect(parseWorkflowImport(odd)).toEqual(odd);
});

test('later steps can use the memory and the results of earlier ones', () => {
  const paths = workflowVariables(flowOf('lead')).map(({ path }) => path);
  expect(paths).toContain('memory.email');
  expect(paths).toContain('steps.record.value');
  // start is a trigger, and triggers offer no result.
  expect(paths).not.toContain('steps.start.value');
});
