/*
 * Starts bot runs and carries them from step to step. startRun saves a queued row and goOn hands
 * its id to work, which loops: it builds the state and effects, calls runStep, saves the outcome
 * and follows nextStep. The loop stops when a step has to wait, when one fails or when no step
 * follows. Everything needed to continue is in the stored rows, so a waiting run is resumed by
 * another goOn. Since a run can be cancelled during an await, work reads the row again after each
 * step.
 */
import { randomUUID } from 'node:crypto';
import { type BotSource, isRunOpen } from '../../../../src/contract/bots.ts';
import type {
  TriggerKind,
  WorkflowDefinition,
  WorkflowStep,
} from '../../../../src/contract/botWorkflow.ts';
import { Refusal } from '../../../http.ts';
import { hasAiAccess } from '../../../rows/aiAccess.ts';
import { displayNameOf, personOf } from '../../../rows/people.ts';
import { findUser } from '../../../rows/users.ts';
import type { World } from '../../../world.ts';
import { policyOf } from '../../ai/accountPolicy.ts';
import { applyOperation } from '../../boards/operations.ts';
import { boardsTable, changeBoard, hasOpenList, peopleOn, roleOn } from '../../boards/store.ts';
import {
  type BotMessageRow,
  type BotRow,
  botMessagesTable,
  botsTable,
  capabilitiesOf,
  findTalk,
  ownerOf,
  type RunRow,
  recordsTable,
  runsTable,
  SERVER_ID,
  saveRun,
  saveTalk,
  type TalkRow,
  versionOf,
} from '../botRows.ts';
import { hasPython, runPython } from './python.ts';
import { approvedHosts, readService } from './services.ts';
import { runStep, type StepEffects, type StepOutcome, type StepState } from './steps.ts';

/** Runs whose step waits for something outside; a run that is not here lost its server in the middle. */
const inWork = new WeakMap<World, Set<string>>();

/**
 * Stores a message and marks the talk as active. The talk is saved from the row given here, so
 * callers must pass the current one or they undo newer changes to memory or consent.
 */
export function postMessage(
  world: World,
  talk: TalkRow,
  message: Pick<BotMessageRow, 'role' | 'text' | 'createdAt'> & Partial<BotMessageRow>,
): void {
  const table = world.table(botMessagesTable);
  // Clients sort messages of one moment by the text of their ids.
  const id = String(table.nextId()).padStart(12, '0');
  const { botId, userId } = talk;
  // The message is spread last, so buttons and operationId are defaults that a caller can replace.
  table.set(id, { id, botId, userId, buttons: [], operationId: null, ...message });
  saveTalk(world, { ...talk, activityAt: message.createdAt });
}

function addCard(
  world: World,
  bot: BotRow,
  { boardId, ...card }: Parameters<StepEffects['addCard']>[0],
  now: string,
): void {
  const board = world.table(boardsTable).get(boardId);
  const role = board && roleOn(world, board, ownerOf(bot));
  const isOpen = board && !board.content.archived && hasOpenList(board, card.listId);
  // The owner may have lost the board since the bot was published.
  if (!isOpen || role === undefined || role === 'viewer') {
    // Thrown inside a step, this ends the run as failed with this code, which work stores on the
    // row.
    throw new Refusal(422, 'This board takes no more cards.', 'INVALID_BOT_BOARD');
  }
  // The operation changes the content in place. On a copy, an operation that throws halfway leaves
  // the stored board as it was.
  const content = structuredClone(board.content);
  const author = { userId: ownerOf(bot), now, memberIds: peopleOn(world, board) };
  const lines = applyOperation(content, { type: 'addCard', ...card }, author);
  changeBoard(world, board, content, author.userId, lines);
}

function effectsOf(world: World, bot: BotRow, run: RunRow, now: number): StepEffects {
  // Stamped with the time the run was due, so a run that is caught up late posts its messages
  // under that earlier time.
  const createdAt = new Date(now).toISOString();
  // A run keeps to the version it started with, even if a newer one has been published since.
  const published = versionOf(bot, run.version);
  if (published === undefined)
    throw new Refusal(409, 'This version is gone.', 'BOT_VERSION_CHANGED');
  // A function and not a row, because one step may both remember and reply. Each effect saves the
  // whole talk, so a row held from the start would wipe out what the effect before it wrote.
  const talk = () => findTalk(world, run) as TalkRow;
  return {
    now,
    grants: capabilitiesOf(bot, published),
    reply(text, buttons, sources) {
      const named: { sources?: BotSource[] } = sources.length > 0 ? { sources } : {};
      postMessage(world, talk(), { role: 'bot', text, buttons, createdAt, ...named });
    },
    remember(key, value) {
      saveTalk(world, { ...talk(), memory: { ...talk().memory, [key]: value } });
    },
    saveRecord(data) {
      const id = randomUUID();
      const { botId, userId } = run;
      world.table(recordsTable).set(id, { id, botId, userId, createdAt, data });
    },
    addCard: (card) => addCard(world, bot, card, createdAt),
    checkAi() {
      // Both the person who talks and the owner of the bot need access. For a bot of the server
      // only the person counts, as SERVER_ID is filtered out.
      const people = [run.userId, ownerOf(bot)].filter((userId) => userId !== SERVER_ID);
      if (!people.every((userId) => hasAiAccess(world, userId))) {
        throw new Refusal(403, 'Osmire AI Pro is required.', 'AI_NOT_GRANTED');
      }
      const user = findUser(world, run.userId);
      const { decided, enabled } = user
        ? policyOf(world, user)
        : { decided: false, enabled: false };
      // Only an explicit no stops the step. Somebody who has not decided yet, or whose user row is
      // not found, passes this check.
      if (decided && !enabled) {
        throw new Refusal(403, 'AI is off in the settings.', 'BOT_AI_ACCOUNT_DISABLED');
      }
    },
    readService(url, credentialId) {
      const address = new URL(url);
      // checkPlaces asked the same before, but the approved hosts and the bot's credentials can
      // change while a version stays published.
      if (address.protocol !== 'https:' || !approvedHosts().includes(address.hostname)) {
        throw new Refusal(422, 'This service is not approved.', 'BOT_HTTP_HOST_NOT_APPROVED');
      }
      const credential = bot.credentials.find(({ id }) => id === credentialId);
      if (credentialId !== '' && credential?.host !== address.hostname) {
        throw new Refusal(422, 'The credential does not fit.', 'BOT_HTTP_CREDENTIAL_DENIED');
      }
      return readService(address, credential?.secret);
    },
    runPython(code, input) {
      if (hasPython(world)) return runPython(code, input);
      throw new Refusal(503, 'There is no isolated Python here.', 'BOT_PYTHON_UNAVAILABLE');
    },
  };
}

/**
 * Values and sources are copied so that a step can add to them without touching the stored row.
 * work saves the sources after a successful step, and a failed one leaves the row's as they were.
 */
function stateOf(world: World, run: RunRow, memory: Record<string, string>): StepState {
  return {
    message: { text: run.text, args: run.args },
    user: {
      name: displayNameOf(world, run.userId),
      username: personOf(world, run.userId).username,
    },
    memory,
    values: { ...run.values },
    sources: [...run.sources],
  };
}

/**
 * An outcome without a branch leaves through "next"; a condition names its own. Null means that
 * nothing follows, which work takes as the end of the run.
 */
export function nextStep(
  { edges }: WorkflowDefinition,
  { id }: WorkflowStep,
  { branch = 'next' }: StepOutcome,
): string | null {
  return edges.find((edge) => edge.from === id && edge.branch === branch)?.to ?? null;
}

/** Undefined when the run was cancelled, or went with its bot or its conversation. */
function stillOpen(world: World, run: RunRow): RunRow | undefined {
  const stored = world.table(runsTable).get(run.id);
  const isKnown = findTalk(world, run) !== undefined && world.table(botsTable).has(run.botId);
  return stored !== undefined && isRunOpen(stored) && isKnown ? stored : undefined;
}

/**
 * Goes on until the run ends or has to wait. Steps that need nothing from outside are done before this returns, so
 * that whoever asks next sees their work. `now` is when the run was due, which may be long ago.
 */
async function work(world: World, id: string, now: number): Promise<void> {
  let run = world.table(runsTable).get(id);
  // The loose comparison covers both a row that does not exist and a run that has no step left.
  while (run?.nodeId != null) {
    const bot = world.table(botsTable).get(run.botId) as BotRow;
    const definition = versionOf(bot, run.version)?.definition;
    const step = definition?.nodes.find((node) => node.id === run?.nodeId);
    if (definition === undefined || step === undefined) break;
    const started = performance.now();
    const state = stateOf(world, run, findTalk(world, run)?.memory ?? {});
    // Saved before the step begins, so others see the run as working during a long await, and an
    // old wake time is gone.
    run = saveRun(world, { ...run, status: 'running', wakeAt: null });
    // A function, so the duration is measured when the entry is made, after the step has ended or
    // failed.
    const entry = (status: string) => ({
      nodeId: step.id,
      status,
      durationMs: Math.round(performance.now() - started),
    });
    try {
      // effectsOf is called inside the try because it throws when the version is gone, which then
      // fails the run like any other refusal.
      const pending = runStep(step, state, effectsOf(world, bot, run, now));
      // Awaiting a plain value would still give up the turn, and goOn would return before the step
      // was saved. Only a real promise is awaited.
      const outcome = pending instanceof Promise ? await pending : pending;
      // The row may have been cancelled during the await. Going on from the stored row, and not
      // from the one read before, keeps such a change from being overwritten.
      const stored = stillOpen(world, run);
      if (stored === undefined) return;
      const { wait, value } = outcome;
      const values = value === undefined ? stored.values : { ...stored.values, [step.id]: value };
      const isAwaiting = wait === 'answer';
      const isSleeping = wait !== undefined && !isAwaiting;
      // A question stays at its own step, where takeAnswer looks for it. A sleeping run already
      // points at the step after the delay, so waking it does not repeat the wait: a delay until
      // 12:00 is stored as sleeping, with 12:00 as wakeAt and the following step as nodeId.
      run = saveRun(world, {
        ...stored,
        values,
        sources: state.sources,
        stepCount: stored.stepCount + 1,
        trace: [
          ...stored.trace,
          entry(isAwaiting ? 'awaiting' : isSleeping ? 'sleeping' : 'succeeded'),
        ],
        status: isAwaiting ? 'awaiting' : isSleeping ? 'sleeping' : 'running',
        nodeId: isAwaiting ? step.id : nextStep(definition, step, outcome),
        wakeAt: isSleeping ? wait.until : null,
      });
      if (wait !== undefined) return;
    } catch (error) {
      const stored = stillOpen(world, run);
      if (stored === undefined) return;
      // A refusal is an expected result and goes to the row alone. Other errors are logged, and
      // the row gets a general code in place of their text.
      if (!(error instanceof Refusal)) world.log(`bot step ${step.id}: ${error}`);
      const errorCode = (error instanceof Refusal && error.code) || 'BOT_WORKER_UNAVAILABLE';
      // The node id stays at the step that failed. Messages, memory and cards from before the
      // failure remain, since effects are stored as they happen.
      saveRun(world, {
        ...stored,
        status: 'failed',
        errorCode,
        trace: [...stored.trace, entry('failed')],
      });
      return;
    }
  }
  // Also reached by a run that is resumed without a step left, such as one whose last step was a
  // delay.
  if (run !== undefined) saveRun(world, { ...run, status: 'succeeded', nodeId: null });
}

export function goOn(world: World, { id }: RunRow, now: number): void {
  // The id is noted before work starts and removed once its promise settles, so isInWork holds
  // during every await in between. The set is per world, and the WeakMap lets it go together with
  // its world.
  const ids = inWork.get(world) ?? new Set();
  inWork.set(world, ids.add(id));
  void work(world, id, now).finally(() => ids.delete(id));
}

export const isInWork = (world: World, { id }: RunRow) => inWork.get(world)?.has(id) === true;

const MOST_A_MINUTE = 30;

/** Of the runs of one conversation, or of a bot that is started without any. */
export function refuseTooManyRuns(world: World, runs: readonly RunRow[]): void {
  // Counts runs created less than 60 seconds ago. With 29 of them another may start; with 30 the
  // next is refused until the oldest leaves the window.
  const recent = runs.filter(({ createdAt }) => Date.parse(createdAt) > world.now() - 60_000);
  if (recent.length < MOST_A_MINUTE) return;
  throw new Refusal(429, 'This bot has reached its run limit.', 'BOT_RUN_LIMIT');
}

/**
 * What startRun needs to know. args and operationId are optional because a run need not come from
 * a message; they are stored as an empty text and as null.
 */
interface NewRun {
  bot: BotRow;
  userId: number;
  trigger: TriggerKind;
  /** The trigger that fired. */
  nodeId: string;
  text: string;
  args?: string;
  operationId?: string;
}

/**
 * Neither counts recent runs nor cancels an open one, so callers do both beforehand, as
 * sendMessage does.
 */
export function startRun(world: World, start: NewRun, now: number): void {
  const { bot, userId, trigger, nodeId, text, args = '', operationId = null } = start;
  // The run begins at the trigger itself, which therefore is the first step in its trace. The
  // published version is written down here and decides which definition is used to the end.
  const run = saveRun(world, {
    id: randomUUID(),
    botId: bot.id,
    userId,
    version: bot.publishedVersion ?? 0,
    trigger,
    status: 'queued',
    createdAt: new Date(now).toISOString(),
    stepCount: 0,
    errorCode: null,
    trace: [],
    text,
    args,
    operationId,
    nodeId,
    wakeAt: null,
    values: {},
    sources: [],
  });
  goOn(world, run, now);
}
