/*
 * Serves previews, runs, collected records and the webhook of a bot. Manual runs and webhook calls
 * go through one function, which drops repeats, looks up the trigger in the published workflow and
 * starts a run in the user's talk. A preview takes the definition from the request instead. The
 * lists of runs and records first let the schedules catch up, because work that has come due is
 * done when somebody asks.
 */
import { timingSafeEqual } from 'node:crypto';
import type { BotPreviewResult, BotRun } from '../../../src/contract/bots.ts';
import type { TriggerKind } from '../../../src/contract/botWorkflow.ts';
import { choiceField, uuidField } from '../../fields.ts';
import {
  type Api,
  answer,
  HOOKS_PATH,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import type { World } from '../../world.ts';
import { hashToken, requireTeamCall } from './botRoutes.ts';
import {
  type BotRow,
  botsTable,
  cancelRun,
  findTalk,
  ownerOf,
  publishedOf,
  type RunRow,
  recordsOfBot,
  requireBotOwner,
  roleOnBot,
  runsOfBot,
  runsTable,
  saveRun,
  unknownBot,
} from './botRows.ts';
import { openTalk } from './talking.ts';
import { checkDraft, checkRunnable } from './workflow/checkWorkflow.ts';
import { previewWorkflow } from './workflow/preview.ts';
import { goOn, refuseTooManyRuns, startRun } from './workflow/runs.ts';
import { catchUp } from './workflow/schedules.ts';
import { findTrigger } from './workflow/triggers.ts';

const MOST_LISTED = 100;

/**
 * Names each field, so that what else the row holds, such as the operation id, stays on the
 * server.
 */
function toRun(run: RunRow): BotRun {
  const { id, status, version, trigger, createdAt, stepCount, errorCode, trace, userId } = run;
  return { id, status, version, trigger, createdAt, stepCount, errorCode, trace, userId };
}

/** Fires the trigger of this kind, once for each operation. */
function fireTrigger(
  world: World,
  bot: BotRow,
  userId: number,
  trigger: TriggerKind,
  { text, operationId }: { text: string; operationId: string },
): void {
  const runs = runsOfBot(world, bot.id);
  // Comes before the other checks, so a repeat succeeds quietly even if the bot has been switched
  // off since or has reached its limit. The trigger is compared too: the same id sent by hand and
  // by webhook counts as two operations.
  if (runs.some((run) => run.operationId === operationId && run.trigger === trigger)) return;
  const definition = publishedOf(bot)?.definition;
  const step = definition && findTrigger(definition, trigger);
  if (step === undefined || !bot.enabled) {
    throw new Refusal(422, 'This bot has no workflow for that.', 'BOT_TRIGGER_NOT_FOUND');
  }
  // Must come before the talk is opened, so that a refused call leaves no empty talk behind.
  refuseTooManyRuns(world, runs);
  openTalk(world, bot, userId);
  const start = { bot, userId, trigger, nodeId: step.id, text, operationId };
  startRun(world, start, world.now());
}

/** The team may look after every run, everybody else after their own. */
function requireRun(world: World, botId: string, runId: string, userId: number) {
  const bot = world.table(botsTable).get(botId);
  const run = world.table(runsTable).get(runId);
  const isTeam = bot !== undefined && roleOnBot(bot, userId) !== undefined;
  // An unknown bot, a run of another bot and somebody else's run get the same answer, so ids
  // cannot be probed. Without the check of botId, the team of one bot could reach the runs of
  // another.
  if (bot === undefined || run?.botId !== botId || !(isTeam || run.userId === userId)) {
    throw unknownBot();
  }
  return { bot, run };
}

export function addRunRoutes(api: Api): void {
  api.post('/api/bots/:id/preview', async (call) => {
    const body = await readBody(call);
    const { world, bot, userId } = requireTeamCall(call);
    const trigger = choiceField(body, 'trigger', ['message', 'manual', 'schedule', 'webhook']);
    const definition = checkDraft(body.definition);
    // The definition comes from the request, so changes can be tried before they are saved or
    // published.
    checkRunnable(world, bot, definition);
    const text = textField(body, 'text', 4000);
    const result: BotPreviewResult = await previewWorkflow(world, userId, definition, {
      trigger,
      text,
    });
    return answer(call, result);
  });

  api.post('/api/bots/:id/run', async (call) => {
    const body = await readBody(call);
    const world = call.get('world');
    const userId = requireUserId(call);
    // A manual run belongs to the owner and writes into the owner's own talk.
    const bot = requireBotOwner(world, call.req.param('id'), userId);
    const text = textField(body, 'text', 4000);
    const operationId = uuidField(body, 'operationId');
    fireTrigger(world, bot, userId, 'manual', { text, operationId });
    return answer(call, {});
  });

  api.get('/api/bots/:id/runs', (call) => {
    const { world, bot } = requireTeamCall(call);
    catchUp(world);
    // Takes the end of the list and then turns it round: of 250 runs it gives number 250 down to
    // 151.
    const runs = runsOfBot(world, bot.id).slice(-MOST_LISTED).reverse();
    return answer(call, { runs: runs.map(toRun) });
  });

  api.post('/api/bots/:id/runs/:runId/cancel', (call) => {
    const world = call.get('world');
    const { id, runId } = call.req.param();
    cancelRun(world, requireRun(world, id, runId, requireUserId(call)).run);
    return answer(call, {});
  });

  api.post('/api/bots/:id/runs/:runId/retry', (call) => {
    const world = call.get('world');
    const userId = requireUserId(call);
    const { id, runId } = call.req.param();
    const { bot, run } = requireRun(world, id, runId, userId);
    // Narrower than the access above: the team may see a run, but only the person it belongs to
    // may repeat it. If the talk has been deleted, there is nowhere left to answer.
    if (run.status !== 'failed' || run.userId !== userId || findTalk(world, run) === undefined) {
      throw new Refusal(409, 'This run cannot be tried again.');
    }
    // A run has to go on in the workflow it began with; in a later version the failed step may
    // have changed or be gone.
    if (run.version !== bot.publishedVersion) {
      throw new Refusal(409, 'The published workflow changed.', 'BOT_VERSION_CHANGED');
    }
    // From the step that failed: what came before it has had its effect.
    goOn(world, saveRun(world, { ...run, status: 'queued', errorCode: null }), world.now());
    return answer(call, {});
  });

  api.get('/api/bots/:id/records', (call) => {
    const { world, bot } = requireTeamCall(call);
    catchUp(world);
    // The map makes a new array, so turning it round below does not disturb what is stored.
    const records = recordsOfBot(world, bot.id).map(({ id, createdAt, data }) => ({
      id,
      createdAt,
      data,
    }));
    return answer(call, { records: records.reverse() });
  });
}

/** For callers from outside: a token of its own takes the place of session and CSRF token. */
export function addWebhookRoute(api: Api): void {
  api.post(`${HOOKS_PATH}/:id`, async (call) => {
    const body = await readBody(call);
    const world = call.get('world');
    const bot = world.table(botsTable).get(call.req.param('id'));
    // Hashes are compared, as the row does not keep the token itself.
    const sent = Buffer.from(hashToken(call.req.header('x-osmire-bot-token') ?? ''));
    const expected = Buffer.from(bot?.webhookToken ?? '');
    // timingSafeEqual throws on unequal lengths, so these are compared first. An unknown bot gets
    // the same refusal as a wrong token.
    if (bot === undefined || sent.length !== expected.length || !timingSafeEqual(sent, expected)) {
      throw new Refusal(401, 'The token is not valid.');
    }
    const text = body.text === undefined ? '' : textField(body, 'text', 4000);
    // Any text of up to 100 characters, not a UUID as for manual runs, so that senders can use a
    // key of their own such as "order-7".
    const operationId = textField(body, 'operationId', 100);
    // The caller is no user here, so the run is the owner's.
    fireTrigger(world, bot, ownerOf(bot), 'webhook', { text, operationId });
    return answer(call, {});
  });
}
