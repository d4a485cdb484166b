/*
 * Makes, changes and checks the graph of a workflow: its steps, and the edges that lead from an
 * output of one step to another step. The editing functions return a new definition and leave the
 * given one as it was, though untouched steps are shared between both. connectSteps frees the
 * output, adds the edge and then looks for a loop; missingConnection tells what a single step
 * still lacks. parseWorkflowImport checks an unknown value from the outside in before it is
 * treated as a definition.
 */
import type {
  StepType,
  WorkflowBranch,
  WorkflowDefinition,
  WorkflowEdge,
  WorkflowStep,
} from '@/contract/botWorkflow';
import { defaultStepConfig, stepTypes } from './steps.ts';

export class WorkflowError extends Error {
  override readonly name = 'WorkflowError';

  constructor(
    readonly code: 'INVALID_BOT_CONNECTION' | 'BOT_WORKFLOW_CYCLE' | 'INVALID_BOT_WORKFLOW',
  ) {
    super(code);
  }
}

export const MOST_STEPS = 40;
const MOST_EDGES = 80;
const LONGEST_DEFINITION = 64_000;
export const LARGEST_POSITION = 6000;

/**
 * Settings that an import may leave out or hold as null, but otherwise must hold as text. Names
 * outside this list, such as minutes, are not checked for text.
 */
const textKeys = [
  'text',
  'prompt',
  'instructions',
  'code',
  'input',
  'key',
  'field',
  'operator',
  'value',
  'url',
  'credentialId',
  'boardId',
  'listId',
  'title',
  'description',
  'kind',
  'command',
  'query',
  'action',
];

/** Steps fill rows of four. */
export const placeOfStep = (count: number): WorkflowStep['position'] => ({
  x: 100 + (count % 4) * 280,
  y: 120 + Math.floor(count / 4) * 160,
});

/** `count`: how many steps there are already. */
export function createStep(type: StepType, count: number): WorkflowStep {
  // The id has 17 characters, step_ and twelve hex digits, and so fits the pattern that isStep
  // demands.
  return {
    id: `step_${crypto.randomUUID().replaceAll('-', '').slice(0, 12)}`,
    type,
    title: stepTypes[type].label,
    position: placeOfStep(count),
    config: defaultStepConfig(type),
  };
}

/**
 * Edges on both sides go with the step: one that names a missing step would make
 * parseWorkflowImport refuse the definition.
 */
export function removeStep(definition: WorkflowDefinition, id: string): WorkflowDefinition {
  return {
    ...definition,
    nodes: definition.nodes.filter((node) => node.id !== id),
    edges: definition.edges.filter((edge) => edge.from !== id && edge.to !== id),
  };
}

/**
 * Walks along the edges from every start, depth first. With a to b and b to a, the walk from a
 * meets a again while it is still on the path.
 */
export function hasCycle(edges: readonly WorkflowEdge[]): boolean {
  const onPath = new Set<string>();
  // Steps whose exits have all been followed. Where a leads to b and c, and both lead to d, the
  // second visit to d ends here and is no loop.
  const finished = new Set<string>();
  const closes = (id: string): boolean => {
    if (onPath.has(id)) return true;
    if (finished.has(id)) return false;
    onPath.add(id);
    const found = edges.some(({ from, to }) => from === id && closes(to));
    // Only the steps between the start and here count as the path, so each leaves it on the way
    // back.
    onPath.delete(id);
    finished.add(id);
    return found;
  };
  return edges.some(({ from }) => closes(from));
}

export type MissingConnection =
  'BOT_TRIGGER_NOT_CONNECTED' | 'BOT_NODE_NOT_CONNECTED' | 'BOT_BRANCH_NOT_CONNECTED';

/** Why a workflow cannot be published yet because of this step, in the words of the server. */
export function missingConnection(
  { id, type }: WorkflowStep,
  edges: readonly WorkflowEdge[],
): MissingConnection | null {
  const exits = edges.filter(({ from }) => from === id).length;
  if (type === 'trigger') return exits === 0 ? 'BOT_TRIGGER_NOT_CONNECTED' : null;
  // A missing entrance is told first, even if a condition lacks exits as well.
  if (!edges.some(({ to }) => to === id)) return 'BOT_NODE_NOT_CONNECTED';
  return type === 'condition' && exits < 2 ? 'BOT_BRANCH_NOT_CONNECTED' : null;
}

export function disconnectStep(
  definition: WorkflowDefinition,
  from: string,
  branch: WorkflowBranch,
): WorkflowDefinition {
  // An edge goes only if both its step and its branch match; the other exit of a condition stays.
  const edges = definition.edges.filter((edge) => edge.from !== from || edge.branch !== branch);
  return { ...definition, edges };
}

/** An output leads to one step: a new connection takes the place of the old one. */
export function connectSteps(
  definition: WorkflowDefinition,
  from: string,
  to: string,
  branch: WorkflowBranch = 'next',
): WorkflowDefinition {
  const source = definition.nodes.find(({ id }) => id === from);
  const target = definition.nodes.find(({ id }) => id === to);
  if (source === undefined || target === undefined || from === to || target.type === 'trigger') {
    throw new WorkflowError('INVALID_BOT_CONNECTION');
  }
  // The old edge has to go before the search for a loop, or a connection about to be replaced
  // could get the new one refused.
  const freed = disconnectStep(definition, from, branch);
  const edges = [...freed.edges, { from, to, branch }];
  if (hasCycle(edges)) throw new WorkflowError('BOT_WORKFLOW_CYCLE');
  return { ...freed, edges };
}

type Fields = Record<string, unknown>;
/**
 * Lists pass as objects here, so isStep turns away a list as configuration by itself.
 */
const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null;
/**
 * NaN fails both comparisons, and Infinity the second.
 */
const isCoordinate = (value: unknown) =>
  typeof value === 'number' && value >= 0 && value <= LARGEST_POSITION;
const isListOfTexts = (value: unknown) =>
  value === undefined ||
  value === null ||
  (Array.isArray(value) &&
    value.every(
      (entry) =>
        isObject(entry) && Object.values(entry).every((field) => typeof field === 'string'),
    ));

function isStep(value: unknown): value is WorkflowStep {
  if (!isObject(value) || !isObject(value.position) || !isObject(value.config)) return false;
  const { id, type, title, position, config } = value;
  // Object.hasOwn keeps out inherited names such as toString, which a plain lookup would find.
  return (
    typeof id === 'string' &&
    /^[a-zA-Z][a-zA-Z0-9_]{0,39}$/.test(id) &&
    typeof type === 'string' &&
    Object.hasOwn(stepTypes, type) &&
    typeof title === 'string' &&
    title.length <= 80 &&
    isCoordinate(position.x) &&
    isCoordinate(position.y) &&
    !Array.isArray(config) &&
    textKeys.every((key) => ['undefined', 'string'].includes(typeof (config[key] ?? undefined))) &&
    isListOfTexts(config.buttons) &&
    isListOfTexts(config.fields)
  );
}

/** A copy of a definition that somebody else wrote, if the editor can work with it. */
export function parseWorkflowImport(value: unknown): WorkflowDefinition {
  // Made here but thrown where it is called, so that TypeScript knows the narrower type after each
  // check.
  const refuse = () => new WorkflowError('INVALID_BOT_WORKFLOW');
  if (!isObject(value) || value.v !== 1) throw refuse();
  const { nodes, edges } = value;
  if (!Array.isArray(nodes) || !Array.isArray(edges)) throw refuse();
  if (nodes.length < 1 || nodes.length > MOST_STEPS || edges.length > MOST_EDGES) throw refuse();
  if (JSON.stringify(value).length > LONGEST_DEFINITION || !nodes.every(isStep)) throw refuse();
  // A repeated id makes the set smaller than the list of steps.
  const ids = new Set(nodes.map(({ id }) => id));
  const areConnected = edges.every(
    (edge) =>
      isObject(edge) &&
      ids.has(edge.from as string) &&
      ids.has(edge.to as string) &&
      ['next', 'true', 'false'].includes(edge.branch as string),
  );
  if (ids.size !== nodes.length || !areConnected) throw refuse();
  // The copy shares nothing with the input, and fields that are unknown here stay in it.
  return structuredClone(value) as unknown as WorkflowDefinition;
}
