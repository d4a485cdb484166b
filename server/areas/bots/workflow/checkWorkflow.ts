/*
 * Checks workflows at three levels, each refusing with a 422 and a code that names the problem.
 * checkDraft parses unknown input and tests its edges, texts and step settings without looking at
 * the world. checkRunnable adds what depends on the bot and its surroundings: connections, boards,
 * hosts and credentials. checkPublishable runs that on the bot's own definition and then asks for
 * the grants. The first problem found ends the check, so a caller learns of one at a time.
 */
import { hostOf, requiredBotGrants } from '../../../../src/bots/workflow/grants.ts';
import {
  hasCycle,
  missingConnection,
  parseWorkflowImport,
} from '../../../../src/bots/workflow/graph.ts';
import { workflowVariables } from '../../../../src/bots/workflow/steps.ts';
import {
  conditionOperators,
  triggerKinds,
  type WorkflowDefinition,
  type WorkflowStep,
} from '../../../../src/contract/botWorkflow.ts';
import { Refusal } from '../../../http.ts';
import type { World } from '../../../world.ts';
import { boardsTable, hasOpenList, roleOn } from '../../boards/store.ts';
import { type BotRow, ownerOf } from '../botRows.ts';
import { approvedHosts } from './services.ts';
import { entriesOf, PLACEHOLDER } from './steps.ts';

/**
 * Most characters a text may have, by the name of its setting. Names that are not listed get 4000
 * in checkTexts.
 */
const longest: Record<string, number> = {
  text: 4000,
  prompt: 3000,
  instructions: 3000,
  code: 6000,
  input: 4000,
  key: 40,
  value: 4000,
  url: 2000,
  title: 200,
  description: 4000,
  command: 32,
};

/** Texts in which people may write double braces of their own. */
const withoutValues = new Set(['code', 'instructions', 'command', 'key', 'field']);

function refuse(code: string, message = 'Check the steps of this workflow.'): never {
  throw new Refusal(422, message, code);
}

/**
 * Both bounds are included. A number written as text, such as "5", is not whole here because
 * Number.isInteger does not convert.
 */
function isWhole(value: unknown, least: number, most: number): boolean {
  return Number.isInteger(value) && Number(value) >= least && Number(value) <= most;
}

/**
 * Pairs each text with the name that decides its limit and its treatment of braces. Entries of
 * fields and buttons are all named "value", whatever their own keys are, so they get that limit
 * and have their placeholders checked.
 */
function textsOf({ config }: WorkflowStep): [string, string][] {
  const own = Object.entries(config).filter(
    (field): field is [string, string] => typeof field[1] === 'string',
  );
  const inLists = [...entriesOf(config.fields), ...entriesOf(config.buttons)].flatMap((entry) =>
    Object.values(entry).map((value): [string, string] => ['value', String(value)]),
  );
  return [...own, ...inLists];
}

function checkTexts(step: WorkflowStep, paths: ReadonlySet<string>): void {
  for (const [name, text] of textsOf(step)) {
    if (text.length > (longest[name] ?? 4000)) refuse('INVALID_BOT_WORKFLOW');
    // Comes after the length check, so these texts are still limited; only their braces are left
    // alone.
    if (withoutValues.has(name)) continue;
    // Spaces inside the braces do not count, as the path is trimmed before it is looked up among
    // the variables of the workflow.
    for (const [, path = ''] of text.matchAll(PLACEHOLDER)) {
      if (!paths.has(path.trim())) refuse('INVALID_BOT_VARIABLE');
    }
    // Whatever double braces remain once whole placeholders are removed were opened or closed
    // without a partner, as in "Hi {{ user.name }".
    if (/\{\{|\}\}/.test(text.replace(PLACEHOLDER, ''))) refuse('INVALID_BOT_TEMPLATE');
  }
}

function checkConfig({ type, config }: WorkflowStep, paths: ReadonlySet<string>): void {
  if (type === 'trigger') {
    if (!triggerKinds.some((kind) => kind === config.kind)) refuse('INVALID_BOT_WORKFLOW');
    if (config.kind === 'command' && !/^[a-z0-9_]{1,32}$/i.test(String(config.command))) {
      refuse('INVALID_BOT_WORKFLOW');
    }
    // From five minutes to seven days, as 7 × 24 × 60 is 10,080. A delay below has the same upper
    // end in seconds: 7 × 86,400 is 604,800.
    if (config.kind === 'schedule' && !isWhole(config.minutes, 5, 10_080)) {
      refuse('INVALID_BOT_SCHEDULE');
    }
  }
  if (type === 'delay' && !isWhole(config.seconds, 1, 604_800)) refuse('INVALID_BOT_WORKFLOW');
  if (type === 'condition') {
    // The field of a condition is a bare path without braces. checkTexts passes over it, so this
    // is where an unknown path is caught.
    if (!paths.has(String(config.field))) refuse('INVALID_BOT_VARIABLE');
    if (!conditionOperators.some((known) => known === config.operator)) {
      refuse('INVALID_BOT_WORKFLOW');
    }
  }
  if (type === 'web' && config.action !== 'read' && String(config.query ?? '').length > 500) {
    refuse('INVALID_BOT_SEARCH_QUERY');
  }
  // A record needs at least one field and takes twelve at most.
  if (type === 'record' && !isWhole(entriesOf(config.fields).length, 1, 12)) {
    refuse('INVALID_BOT_WORKFLOW');
  }
  if (type === 'reply' && entriesOf(config.buttons).length > 8) refuse('INVALID_BOT_WORKFLOW');
}

/** A draft may be unfinished, but nothing in it may be broken. */
export function checkDraft(value: unknown): WorkflowDefinition {
  // Wrapped in a function so that the result can be a const while a parser error of any kind
  // becomes a refusal with a code.
  const definition = (() => {
    try {
      return parseWorkflowImport(value);
    } catch {
      return refuse('INVALID_BOT_WORKFLOW');
    }
  })();
  const { nodes, edges } = definition;
  const outputs = new Set<string>();
  for (const { from, to, branch } of edges) {
    const source = nodes.find(({ id }) => id === from);
    // Each output carries one edge. nextStep follows the first edge that matches, so a second one
    // from the same output would never be taken.
    const isTaken = outputs.has(`${from}:${branch}`);
    // Conditions leave through named branches and other steps through "next". A condition with a
    // "next" edge compares true with false and is refused.
    const fits = (source?.type === 'condition') === (branch !== 'next');
    const isTrigger = nodes.some(({ id, type }) => id === to && type === 'trigger');
    if (from === to || isTrigger || isTaken || !fits) refuse('INVALID_BOT_CONNECTION');
    outputs.add(`${from}:${branch}`);
  }
  // The loops that follow a workflow do not remember where they have been, so a circle of steps
  // that never wait would not end.
  if (hasCycle(edges)) refuse('BOT_WORKFLOW_CYCLE');
  const paths = new Set(workflowVariables(definition).map(({ path }) => path));
  for (const step of nodes) {
    checkTexts(step, paths);
    checkConfig(step, paths);
  }
  return definition;
}

/**
 * Kept out of checkDraft because an unfinished draft may still have loose ends. missingConnection
 * supplies the refusal code itself.
 */
function checkConnections({ nodes, edges }: WorkflowDefinition): void {
  for (const step of nodes) {
    const missing = missingConnection(step, edges);
    if (missing) refuse(missing);
  }
}

function checkPlaces(world: World, bot: BotRow, { type, config }: WorkflowStep): void {
  if (type === 'board') {
    const board = world.table(boardsTable).get(String(config.boardId));
    // The bot acts with its owner's role, so a board the owner can merely view does not do.
    // addCard in runs.ts asks again for every card, since the role can change after publishing.
    const role = board && roleOn(world, board, ownerOf(bot));
    const hasList = board && hasOpenList(board, config.listId);
    if (!hasList || role === undefined || role === 'viewer') refuse('INVALID_BOT_BOARD');
  }
  if (type === 'web' && config.action === 'read') {
    const url = String(config.url ?? '');
    if (!url.startsWith('{{') && !/^https:\/\/\S/i.test(url)) refuse('INVALID_BOT_WEB_URL');
  }
  if (type === 'http') {
    const host = hostOf(config.url);
    if (!String(config.url).startsWith('https://') || host === null) refuse('INVALID_BOT_WEB_URL');
    if (!approvedHosts().includes(host)) refuse('BOT_HTTP_HOST_NOT_APPROVED');
    // A credential is bound to one host. An id that matches none of the bot's credentials leaves
    // this undefined and is refused too, as its host cannot equal the step's.
    const credential = bot.credentials.find(({ id }) => id === config.credentialId);
    if (config.credentialId && credential?.host !== host) refuse('BOT_HTTP_CREDENTIAL_DENIED');
  }
}

/** Whether a draft can be tried: every step can be reached and knows what it needs. */
export function checkRunnable(world: World, bot: BotRow, definition: WorkflowDefinition): void {
  // The definition is an argument, apart from the bot, so that steps which are not the bot's
  // stored ones can be checked against its credentials and its owner's boards.
  checkConnections(definition);
  for (const step of definition.nodes) checkPlaces(world, bot, step);
}

/** Whether people may get it. */
export function checkPublishable(world: World, bot: BotRow): void {
  checkRunnable(world, bot, bot.definition);
  // Asked here and not in checkRunnable, so a draft can be tried before its permissions are
  // granted.
  if (requiredBotGrants(bot.definition, bot.grants).length > 0) {
    refuse('BOT_CAPABILITIES_NOT_GRANTED', 'Grant the required permissions before publishing.');
  }
}
