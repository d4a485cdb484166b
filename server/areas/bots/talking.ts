/*
 * Serves the routes with which a signed-in person lists, opens, reads, answers, clears and files
 * conversations with bots. Routes under a handle resolve the world, user and bot through
 * requireTalkCall, then work on the one talk row of that bot and user, which holds consent,
 * memory, read position and schedules. A posted message goes through sendMessage, which gets its
 * refusals done before it stores the message, then either hands the text to a run that awaits an
 * answer or starts a new run. saveTalk takes a whole row, so a write has to start from the newest
 * one.
 */
import {
  type BotConversationPage,
  type BotMessage,
  isRunWorking,
} from '../../../src/contract/bots.ts';
import { uuidField } from '../../fields.ts';
import {
  type Api,
  answer,
  type Call,
  limitParam,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import type { World } from '../../world.ts';
import {
  type BotMessageRow,
  type BotRow,
  botsTable,
  cancelRun,
  currentRun,
  findTalk,
  forgetTalk,
  mayTalkTo,
  messagesOfTalk,
  publishedOf,
  type RunRow,
  runsOfTalk,
  saveRun,
  saveTalk,
  type TalkRow,
  talksOfUser,
  unknownBot,
} from './botRows.ts';
import { botProfile, inboxEntry } from './botViews.ts';
import { hideServerBoards, showServerBoards } from './serverBots.ts';
import { goOn, nextStep, postMessage, refuseTooManyRuns, startRun } from './workflow/runs.ts';
import { catchUp, planSchedules } from './workflow/schedules.ts';
import { triggerFor } from './workflow/triggers.ts';

interface TalkCall {
  world: World;
  userId: number;
  bot: BotRow;
}

/**
 * An unknown handle and a bot this user may not talk to end in the same refusal, so the response
 * does not tell one from the other.
 */
function requireTalkCall(call: Call): TalkCall {
  const world = call.get('world');
  const userId = requireUserId(call);
  const handle = call.req.param('handle');
  const bot = world.table(botsTable).find((one) => one.handle === handle);
  if (bot === undefined || !mayTalkTo(bot, userId)) throw unknownBot();
  return { world, userId, bot };
}

/**
 * A talk that exists comes back as it is, without planning its schedules again. A new row goes
 * through planSchedules, and callers get what that returns. Consent starts as null until
 * sendMessage records a version.
 */
export function openTalk(world: World, bot: BotRow, userId: number): TalkRow {
  const known = findTalk(world, { botId: bot.id, userId });
  if (known !== undefined) return known;
  const talk: TalkRow = {
    botId: bot.id,
    userId,
    activityAt: world.isoNow(),
    pinnedAt: null,
    archived: false,
    consentVersion: null,
    readUpTo: '',
    memory: {},
    schedules: {},
  };
  return planSchedules(world, bot, talk);
}

/**
 * Takes off the owner keys and the operation id by destructuring, so a field added to the row
 * later reaches the client unless it is named here too.
 */
function toMessage(row: BotMessageRow): BotMessage {
  const { botId: _, userId: __, operationId: ___, ...message } = row;
  return message;
}

function refuseBusy(): never {
  throw new Refusal(409, 'Wait for the current run to finish or cancel it.', 'BOT_SESSION_BUSY');
}

/**
 * Resumes a run that stopped at a question. The run still points at that question, because work
 * keeps the node id while it awaits an answer. Using the published definition is right only
 * because sendMessage has already compared the run's version with the published one.
 */
function takeAnswer(world: World, bot: BotRow, talk: TalkRow, run: RunRow, text: string): void {
  const definition = publishedOf(bot)?.definition;
  const step = definition?.nodes.find(({ id }) => id === run.nodeId);
  if (definition === undefined || step === undefined) return;
  // The answer is kept twice: in the talk's memory under the question's key, which outlives the
  // run, and in the run's values under the step id. With the key "city" and the text "Oslo",
  // memory.city becomes "Oslo".
  const memory = { ...talk.memory, [String(step.config.key ?? '')]: text };
  saveTalk(world, { ...talk, memory });
  const values = { ...run.values, [step.id]: text };
  // An empty outcome selects the "next" branch. Without such an edge this is null, and work then
  // closes the run as succeeded.
  const nodeId = nextStep(definition, step, {});
  goOn(world, saveRun(world, { ...run, status: 'queued', values, nodeId }), world.now());
}

function sendMessage({ world, userId, bot }: TalkCall, body: Record<string, unknown>): void {
  const text = textField(body, 'text', 4000);
  if (text.trim() === '') throw new Refusal(400, 'The message is empty.');
  const operationId = uuidField(body, 'operationId');
  const talk = openTalk(world, bot, userId);
  // A repeated operation id means the message was stored before, so the repeat succeeds without a
  // second message or run. This stands before the checks below so that a retry still succeeds when
  // the bot was disabled or republished in between.
  if (messagesOfTalk(world, talk).some((message) => message.operationId === operationId)) return;
  if (!bot.enabled) throw unknownBot();
  // Consent holds for one version: whoever agreed to version 3 has to agree again once version 4
  // is published.
  if (body.consentVersion !== bot.publishedVersion) {
    throw new Refusal(409, 'Review this bot’s current permissions.', 'BOT_CONSENT_REQUIRED');
  }
  const run = currentRun(world, talk);
  if (isRunWorking(run)) refuseBusy();
  refuseTooManyRuns(world, runsOfTalk(world, talk));
  const definition = publishedOf(bot)?.definition;
  const found = definition && triggerFor(definition, text);
  // While a run awaits an answer, any text counts as that answer unless it fires a command
  // trigger. A command leaves this undefined, so the waiting run is cancelled further down and a
  // new one starts.
  const awaiting = run?.status === 'awaiting' && found?.trigger !== 'command' ? run : undefined;
  // The question belongs to a version that is no longer the published one, so the run is given up
  // instead of being continued with other steps. The message is not stored.
  if (awaiting !== undefined && awaiting.version !== bot.publishedVersion) {
    cancelRun(world, awaiting);
    throw new Refusal(409, 'The published workflow changed.', 'BOT_VERSION_CHANGED');
  }
  if (awaiting === undefined && found === undefined) {
    throw new Refusal(422, 'This bot has no workflow for that.', 'BOT_TRIGGER_NOT_FOUND');
  }
  // postMessage saves the row it is given, so it must get this one: passing the earlier talk would
  // write the old consent back.
  const agreed = saveTalk(world, { ...talk, consentVersion: bot.publishedVersion });
  showServerBoards(world, bot, userId);
  postMessage(world, agreed, { role: 'user', text, createdAt: world.isoNow(), operationId });
  if (awaiting !== undefined) {
    // Read again because postMessage has just saved a new activityAt, which takeAnswer would
    // overwrite if it started from the row before.
    takeAnswer(world, bot, findTalk(world, talk) ?? agreed, awaiting, text);
  } else if (found !== undefined) {
    if (run !== undefined) cancelRun(world, run);
    const { trigger, step, args } = found;
    const start = { bot, userId, trigger, nodeId: step.id, text, args, operationId };
    startRun(world, start, world.now());
  }
}

function addMessageRoutes(api: Api): void {
  api.get('/api/bots/talk/:handle/messages', (call) => {
    const { world, userId, bot } = requireTalkCall(call);
    catchUp(world);
    const talk = { botId: bot.id, userId };
    const before = call.req.query('before');
    // Ids are padded to 12 digits, so comparing them as text gives their numeric order, up to that
    // length.
    const all = messagesOfTalk(world, talk).filter(({ id }) => !before || id < before);
    // Takes the newest messages and keeps them oldest first. With 70 messages and a limit of 60,
    // the page holds the 11th to the 70th, hasMore is true, and nextBefore is the id of the 11th,
    // which the next request sends as "before".
    const shown = all.slice(-limitParam(call, 60, 200));
    const run = currentRun(world, talk);
    const page: BotConversationPage = {
      messages: shown.map(toMessage),
      hasMore: shown.length < all.length,
      nextBefore: shown[0]?.id,
      consentVersion: findTalk(world, talk)?.consentVersion ?? null,
      activeRun: run === undefined ? null : { id: run.id, status: run.status },
    };
    return answer(call, page);
  });

  api.post('/api/bots/talk/:handle/messages', async (call) => {
    // The body is awaited before anything is looked up. From there to the answer nothing else is
    // awaited, so no other request can slip in between the duplicate check and the stored message.
    const body = await readBody(call);
    const talkCall = requireTalkCall(call);
    catchUp(talkCall.world);
    sendMessage(talkCall, body);
    return answer(call, {});
  });

  api.delete('/api/bots/talk/:handle/messages', (call) => {
    const { world, userId, bot } = requireTalkCall(call);
    const talk = findTalk(world, { botId: bot.id, userId });
    if (talk !== undefined) {
      forgetTalk(world, talk);
      // Consent, read position and memory start over, while the pin, the archive mark and the
      // schedules are carried over from the row read above.
      saveTalk(world, { ...talk, consentVersion: null, readUpTo: '', memory: {} });
    }
    hideServerBoards(world, bot, userId);
    return call.body(null, 204);
  });
}

export function addTalkRoutes(api: Api): void {
  api.get('/api/bots/conversations', (call) => {
    const world = call.get('world');
    const userId = requireUserId(call);
    catchUp(world);
    // A talk whose bot no longer exists adds nothing to the list, since flatMap drops the empty
    // array.
    const conversations = talksOfUser(world, userId).flatMap((talk) => {
      const bot = world.table(botsTable).get(talk.botId);
      return bot === undefined ? [] : inboxEntry(world, bot, talk);
    });
    return answer(call, { conversations });
  });

  api.get('/api/bots/talk/:handle', (call) => {
    const { bot, userId } = requireTalkCall(call);
    return answer(call, { bot: botProfile(bot, userId) });
  });

  api.post('/api/bots/talk/:handle/open', (call) => {
    const { world, bot, userId } = requireTalkCall(call);
    openTalk(world, bot, userId);
    return answer(call, {});
  });

  api.post('/api/bots/talk/:handle/read', async (call) => {
    const messageId = textField(await readBody(call), 'messageId', 40);
    const { world, bot, userId } = requireTalkCall(call);
    const talk = findTalk(world, { botId: bot.id, userId });
    // The id has to belong to this very talk; without a talk the result is undefined and is
    // refused as well.
    const isKnown = talk && messagesOfTalk(world, talk).some(({ id }) => id === messageId);
    if (!isKnown) throw new Refusal(404, 'This message is gone.', 'BOT_MESSAGE_NOT_FOUND');
    // The read position only moves forward, so a late request for an older message changes
    // nothing.
    if (messageId > talk.readUpTo) saveTalk(world, { ...talk, readUpTo: messageId });
    return answer(call, {});
  });

  api.patch('/api/bots/talk/:handle/preferences', async (call) => {
    const { pinned, archived } = await readBody(call);
    const { world, bot, userId } = requireTalkCall(call);
    // Works on a copy, so the row that openTalk returned is not changed in place before saveTalk
    // gets the new one.
    const talk = { ...openTalk(world, bot, userId) };
    // A preference that is absent or not a boolean stays as it was. Pinning again renews the time.
    if (typeof pinned === 'boolean') talk.pinnedAt = pinned ? world.isoNow() : null;
    if (typeof archived === 'boolean') talk.archived = archived;
    saveTalk(world, talk);
    return answer(call, {});
  });

  addMessageRoutes(api);
}
