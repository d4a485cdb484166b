/*
 * Carries out single steps of a workflow: runStep picks the runner for the step's type, which
 * fills placeholders in the step's texts from the run's state and acts on the outside through the
 * effects it is given. A runner returns an outcome with a value, a branch or a wait, and leaves it
 * to the caller to store or follow it. Runners that need a grant check it before they act. The
 * state is shared between steps: searches add to its sources, and the next reply or question takes
 * them out.
 */
import { hostOf } from '../../../../src/bots/workflow/grants.ts';
import type { BotButton, BotSource } from '../../../../src/contract/bots.ts';
import type {
  BotGrants,
  WorkflowBranch,
  WorkflowStep,
} from '../../../../src/contract/botWorkflow.ts';
import { isRecord } from '../../../../src/lib/isRecord.ts';
import { answerPrompt } from '../../../assistant/botAnswers.ts';
import { searchPages } from '../../../assistant/publicPages.ts';
import { Refusal } from '../../../http.ts';

const LONGEST_TEXT = 16_000;

/** What the texts of steps can name. */
export interface StepState {
  message: { text: string; args: string };
  user: { name: string; username: string };
  memory: Record<string, string>;
  /**
   * Looked up by the part of a path behind its area, less a closing ".value".
   */
  values: Record<string, string>;
  sources: BotSource[];
}

/** What steps do beyond their own run. A preview only notes it down. */
export interface StepEffects {
  /** Milliseconds. */
  now: number;
  grants: BotGrants;
  reply: (text: string, buttons: BotButton[], sources: BotSource[]) => void;
  remember: (key: string, value: string) => void;
  saveRecord: (data: Record<string, string>) => void;
  addCard: (card: { boardId: string; listId: string; title: string; description: string }) => void;
  /** Refuses when the people concerned may not use AI. */
  checkAi: () => void;
  /**
   * Gets an empty credentialId when the step names none.
   */
  readService: (url: string, credentialId: string) => Promise<string>;
  runPython: (code: string, input: string) => Promise<string>;
}

export interface StepOutcome {
  branch?: WorkflowBranch;
  value?: string;
  /** The run stops here: until this time, or until the person answers. */
  wait?: { until: number } | 'answer';
}

function fail(code: string): never {
  throw new Refusal(422, 'A step of the workflow failed.', code);
}

/**
 * The path is split at its first dot, so "memory.a.b" reads the key "a.b". An area other than
 * message, user and memory leads to the values: "x.n1.value" and "x.n1" both read the value of n1.
 * What is missing there or in memory becomes an empty text. The own-property checks keep a name
 * like "constructor" from reaching what objects inherit.
 */
function lookUp(path: string, { message, user, memory, values }: StepState): string {
  const [area, ...rest] = path.split('.');
  const name = rest.join('.');
  if (area === 'message') return name === 'args' ? message.args : message.text;
  if (area === 'user') return name === 'username' ? user.username : user.name;
  if (area === 'memory') return Object.hasOwn(memory, name) ? (memory[name] ?? '') : '';
  const id = name.replace(/\.value$/, '');
  return Object.hasOwn(values, id) ? (values[id] ?? '') : '';
}

/** The name is to be trimmed: a pattern that did so would try every way to share out a long row of blanks. */
export const PLACEHOLDER = /\{\{([^{}]*)\}\}/g;

/** In one pass: what a person wrote may itself hold double braces, and stays as it is. */
function fill(template: unknown, state: StepState): string {
  // A function gives the replacement, because a plain string would have "$&" or "$1" in somebody's
  // words treated as a pattern.
  const text = String(template ?? '').replace(PLACEHOLDER, (_, path: string) =>
    lookUp(path.trim(), state),
  );
  return text.length > LONGEST_TEXT ? fail('BOT_OUTPUT_TOO_LARGE') : text;
}

/**
 * Case and outer blanks do not count, so " Yes " equals "yes". An operator not named here means
 * "contains", which holds for an empty right side.
 */
function compare(left: string, operator: unknown, right: string): boolean {
  const [a, b] = [left.trim().toLocaleLowerCase(), right.trim().toLocaleLowerCase()];
  switch (operator) {
    case 'equals':
      return a === b;
    case 'startsWith':
      return a.startsWith(b);
    case 'empty':
      return a === '';
    case 'greater':
      // As numbers, 10 is greater than 9, which a comparison of texts would deny; "10 kg" counts
      // as 10. Without a number at the start of either side the result is NaN, and both this case
      // and the next are false.
      return Number.parseFloat(a) > Number.parseFloat(b);
    case 'less':
      return Number.parseFloat(a) < Number.parseFloat(b);
    default:
      return a.includes(b);
  }
}

/** The lists of a step, of which a file may hold anything. */
export const entriesOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);

function search(query: string, state: StepState): string {
  if (query.length > 500) fail('INVALID_BOT_SEARCH_QUERY');
  const pages = searchPages(query);
  state.sources.push(...pages);
  const results = pages.map(({ title, snippet, url }) => `[${title}](${url}): ${snippet}`);
  return results.length > 0 ? results.join('\n\n') : 'No results · بدون نتیجه';
}

type StepRunner = (
  config: WorkflowStep['config'],
  state: StepState,
  effects: StepEffects,
) => StepOutcome | Promise<StepOutcome>;

/**
 * The Record type demands a runner for each type of step, so a new type does not compile until it
 * has one here.
 */
const runners: Record<WorkflowStep['type'], StepRunner> = {
  trigger: () => ({}),
  reply(config, state, effects) {
    const text = fill(config.text, state);
    const buttons = entriesOf(config.buttons).map((button) => ({
      label: fill(button.label, state),
      value: fill(button.value, state),
    }));
    // Emptying the array in place hands the sources to this reply and keeps the next one from
    // citing them again. All texts are filled before this, so one that is too long stops the step
    // with nothing sent.
    effects.reply(text, buttons, state.sources.splice(0));
    return { value: text };
  },
  question(config, state, effects) {
    effects.reply(fill(config.prompt, state), [], state.sources.splice(0));
    return { wait: 'answer' };
  },
  condition(config, state) {
    // The field is a bare path such as "message.args", while the value is a template with braces.
    const holds = compare(
      lookUp(String(config.field ?? ''), state),
      config.operator,
      fill(config.value, state),
    );
    return { branch: holds ? 'true' : 'false', value: String(holds) };
  },
  value: (config, state) => ({ value: fill(config.text, state) }),
  memory(config, state, effects) {
    const value = fill(config.text, state);
    effects.remember(String(config.key ?? ''), value);
    return { value };
  },
  delay: (config, _, { now }) => ({ wait: { until: now + Number(config.seconds ?? 60) * 1000 } }),
  ai(config, state, effects) {
    if (!effects.grants.ai) fail('BOT_CAPABILITIES_NOT_GRANTED');
    effects.checkAi();
    const prompt = fill(config.prompt, state);
    // Without the web grant the answer is still given, just without pages, whereas a web step
    // fails.
    const searches = config.webSearch === true && effects.grants.web;
    const pages = searches ? searchPages(prompt) : [];
    state.sources.push(...pages);
    return { value: answerPrompt(prompt, pages, effects.now) };
  },
  web(config, state, { grants }) {
    if (!grants.web) fail('BOT_CAPABILITIES_NOT_GRANTED');
    // Pages are not read: this server looks things up in a list of its own.
    if (config.action === 'read') fail('BOT_WEB_SEARCH_UNAVAILABLE');
    return { value: search(fill(config.query, state), state) };
  },
  async http(config, _, { grants, readService }) {
    const url = String(config.url ?? '');
    // The address is taken as written, without placeholders, so a person's words cannot change
    // which host is asked.
    if (!grants.hosts.includes(hostOf(url) ?? '')) fail('BOT_HTTP_HOST_NOT_GRANTED');
    return { value: await readService(url, String(config.credentialId ?? '')) };
  },
  record(config, state, { grants, saveRecord }) {
    if (!grants.records) fail('BOT_CAPABILITIES_NOT_GRANTED');
    const fields = entriesOf(config.fields).map(({ key, value }) => [
      String(key ?? ''),
      fill(value, state),
    ]);
    // When two fields share a key, the record keeps the later one, but the step's value lists
    // both.
    saveRecord(Object.fromEntries(fields));
    return { value: fields.map(([key, value]) => `${key}: ${value}`).join('\n') };
  },
  async python(config, state, { grants, runPython }) {
    if (!grants.python) fail('BOT_CAPABILITIES_NOT_GRANTED');
    // Only the input is filled: what people wrote reaches Python as data and never as part of the
    // code.
    return { value: await runPython(String(config.code ?? ''), fill(config.input, state)) };
  },
  board(config, state, { grants, addCard }) {
    const boardId = String(config.boardId ?? '');
    if (!grants.boards.includes(boardId)) fail('BOT_CAPABILITIES_NOT_GRANTED');
    // Blanks are collapsed and trimmed before the cut, so they use up none of the 200 characters,
    // and a blank title becomes "…".
    const title = fill(config.title, state).replace(/\s+/g, ' ').trim().slice(0, 200) || '…';
    const description = fill(config.description, state);
    addCard({ boardId, listId: String(config.listId ?? ''), title, description });
    return { value: title };
  },
};

/**
 * A failure may be thrown at once or come as a rejected promise, depending on the runner; awaiting
 * the call inside a try catches both.
 */
export function runStep(
  step: WorkflowStep,
  state: StepState,
  effects: StepEffects,
): StepOutcome | Promise<StepOutcome> {
  return runners[step.type](step.config, state, effects);
}
