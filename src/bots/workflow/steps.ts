/*
 * Describes each type of step: how it is shown, what a new one starts with, and which values its
 * texts may refer to. createStep in the graph takes its title from the table of types and its
 * settings from defaultStepConfig, so a new type needs an entry in both tables. Both are typed by
 * StepType, and a missing entry fails the type check.
 */
import type { StepType, WorkflowDefinition, WorkflowStep } from '@/contract/botWorkflow';
import { text } from './text.ts';

interface StepTypeInfo {
  /**
   * Also becomes the title of a new step.
   */
  label: string;
  description: string;
  /** The family that tints its cards. */
  color: 'violet' | 'blue' | 'amber' | 'teal' | 'rose';
}

/** In the order of the step picker. */
export const stepTypes: Readonly<Record<StepType, StepTypeInfo>> = {
  trigger: {
    label: text('Trigger'),
    description: text('Start with a message, command, schedule or webhook.'),
    color: 'violet',
  },
  reply: {
    label: text('Send message'),
    description: text('Reply with text and optional buttons.'),
    color: 'blue',
  },
  question: {
    label: text('Ask a question'),
    description: text('Wait for an answer and save it to memory.'),
    color: 'blue',
  },
  condition: {
    label: text('Condition'),
    description: text('Route the conversation through Yes or No.'),
    color: 'amber',
  },
  value: {
    label: text('Compose text'),
    description: text('Prepare a reusable value for later steps.'),
    color: 'teal',
  },
  memory: {
    label: text('Remember'),
    description: text('Save a value privately for this user.'),
    color: 'teal',
  },
  delay: {
    label: text('Wait'),
    description: text('Resume later, even after a server restart.'),
    color: 'amber',
  },
  ai: {
    label: text('Ask Osmire AI'),
    description: text('Generate a response with an explicitly granted AI provider.'),
    color: 'violet',
  },
  web: {
    label: text('Search the web'),
    description: text('Search public websites or read a public page, with source links.'),
    color: 'blue',
  },
  http: {
    label: text('Read a service'),
    description: text('Read an approved HTTPS endpoint using a private credential.'),
    color: 'blue',
  },
  record: {
    label: text('Save a record'),
    description: text('Collect structured data for your team.'),
    color: 'teal',
  },
  python: {
    label: text('Python logic'),
    description: text('Transform data in an isolated, network-free sandbox.'),
    color: 'violet',
  },
  board: {
    label: text('Add board card'),
    description: text('Create a card on a board you explicitly allow.'),
    color: 'rose',
  },
};

/**
 * stepTypeOf gives this for a type without an entry of its own, so a card can still be drawn. An
 * import with such a type is refused by parseWorkflowImport.
 */
const unknownType: StepTypeInfo = {
  label: text('Unknown step'),
  description: text('Update the app to see and change what it does.'),
  color: 'blue',
};

/** Also of a step that a newer release has made. */
export const stepTypeOf = ({ type }: Pick<WorkflowStep, 'type'>): StepTypeInfo =>
  Object.hasOwn(stepTypes, type) ? stepTypes[type] : unknownType;

/**
 * A placeholder kept as plain text in the settings. Its path has to match one that
 * workflowVariables offers.
 */
const MESSAGE = '{{message.text}}';

/**
 * Functions instead of plain objects: otherwise two new replies would share one list of buttons,
 * and a change to one would show in the other.
 */
const defaults: Readonly<Record<StepType, () => WorkflowStep['config']>> = {
  trigger: () => ({ kind: 'message', command: 'start', minutes: 60 }),
  reply: () => ({ text: 'Hello {{user.name}}!', buttons: [] }),
  question: () => ({ prompt: 'What is your name?', key: 'name' }),
  condition: () => ({ field: 'message.text', operator: 'contains', value: '' }),
  value: () => ({ text: MESSAGE }),
  memory: () => ({ key: 'note', text: MESSAGE }),
  delay: () => ({ seconds: 60 }),
  ai: () => ({
    instructions: 'Be helpful and concise. Reply in the user’s language.',
    prompt: MESSAGE,
    webSearch: false,
  }),
  // The message fills both fields, so neither is empty if the action changes.
  web: () => ({ action: 'search', query: MESSAGE, url: MESSAGE }),
  // An empty address has no host, so a fresh step asks for no grant yet.
  http: () => ({ url: '', credentialId: '' }),
  record: () => ({ fields: [{ key: 'message', value: MESSAGE }] }),
  python: () => ({ input: MESSAGE, code: 'def main(data):\n    return data["value"]' }),
  // The empty boardId is still a string, so requiredBotGrants asks for the key "board:" until a
  // board is chosen.
  board: () => ({ boardId: '', listId: '', title: MESSAGE, description: '' }),
};

/** New with every call, lists included. */
export function defaultStepConfig(type: StepType): WorkflowStep['config'] {
  return defaults[type]();
}

/** What a step keeps under this name. A file may hold null there, or an object where a number belongs. */
export function fieldText(config: WorkflowStep['config'], name: string): string {
  // A number such as 60 becomes "60"; null, objects, lists and booleans become an empty text.
  const value = config[name];
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

export interface WorkflowVariable {
  /**
   * What stands between the braces, without the braces themselves.
   */
  path: string;
  /** Shown through `translate`, but for the names that people gave. */
  label: string;
}

/** What the texts of steps may hold between double braces. */
export function workflowVariables({ nodes }: WorkflowDefinition): WorkflowVariable[] {
  // Questions and memory steps both write to memory under their key. Two steps with the same key
  // give two entries with the same path, so a path does not identify an entry.
  const keys = nodes
    .filter(({ type }) => type === 'memory' || type === 'question')
    .map(({ config }) => String(config.key ?? ''));
  // Four fixed values come first, then memory, then results. The lead template gives ten: four
  // fixed, two keys, and the results of its four steps other than the trigger. Results go by id,
  // so renaming a step changes its label and leaves the path intact.
  return [
    { path: 'message.text', label: text('Message text') },
    { path: 'message.args', label: text('Command arguments') },
    { path: 'user.name', label: text('User name') },
    { path: 'user.username', label: text('Username') },
    ...keys.map((key) => ({ path: `memory.${key}`, label: key })),
    ...nodes
      .filter(({ type }) => type !== 'trigger')
      .map(({ id, title }) => ({ path: `steps.${id}.value`, label: `${title} · result` })),
  ];
}
