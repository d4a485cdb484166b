/*
 * Lets a bot's team have a workflow made from a prompt and ask later how it went. The workflow is
 * made and stored within the first request; that it still seems to be running is worked out from
 * the clock on each read. So there is no timer and no stored status, and moving the world's clock
 * is enough to finish a build.
 */
import { randomUUID } from 'node:crypto';
import type { BotBuildProgress } from '../../../src/contract/bots.ts';
import { buildWorkflow } from '../../assistant/botWorkflows.ts';
import { filledField } from '../../fields.ts';
import { type Api, answer, Refusal, readBody } from '../../http.ts';
import { hasAiAccess } from '../../rows/aiAccess.ts';
import { requireEditorCall, requireTeamCall } from './botRoutes.ts';
import { type BuildRow, buildsTable, unknownBot } from './botRows.ts';
import { checkDraft } from './workflow/checkWorkflow.ts';

/** Long enough to be seen at work, and to be left and found again. */
const BUILD_TIME = 2500;
const MOST_AN_HOUR = 20;
const HOUR = 3_600_000;

/**
 * A build from second 0 is running at 2.499 s and finished at 2.5 s. The time is looked at first,
 * so a failure, stored as a null result, also shows only then.
 */
function progressOf(build: BuildRow, now: number): BotBuildProgress {
  if (now < Date.parse(build.createdAt) + BUILD_TIME) return { status: 'running' };
  if (build.result === null) return { status: 'failed', errorCode: 'BOT_AI_PLAN_INVALID' };
  return { status: 'succeeded', result: build.result };
}

export function addBuildRoutes(api: Api): void {
  api.get('/api/bots/:id/builds', (call) => {
    const { world, bot } = requireTeamCall(call);
    const builds = world.table(buildsTable).filter(({ botId }) => botId === bot.id);
    // Newest first, and without the results, which are fetched one build at a time.
    return answer(call, {
      builds: builds.reverse().map((build) => ({
        id: build.id,
        status: progressOf(build, world.now()).status,
        created_at: build.createdAt,
      })),
    });
  });

  api.post('/api/bots/:id/generate', async (call) => {
    const body = await readBody(call);
    const { world, bot, userId } = requireEditorCall(call);
    if (body.consent !== true) {
      throw new Refusal(403, 'Review AI data sharing first.', 'BOT_AI_CONSENT_REQUIRED');
    }
    if (!hasAiAccess(world, userId)) {
      throw new Refusal(403, 'Osmire AI Pro is required.', 'AI_NOT_GRANTED');
    }
    const prompt = filledField(body, 'prompt', 3000);
    checkDraft(body.definition);
    // Counts per bot, whoever asked, over the last sixty minutes. The twenty-first request is
    // refused until the oldest leaves that span. Failed builds count as well; refused requests do
    // not, since the row is stored last.
    const recent = world
      .table(buildsTable)
      .filter(
        (build) => build.botId === bot.id && Date.parse(build.createdAt) > world.now() - HOUR,
      );
    if (recent.length >= MOST_AN_HOUR) {
      throw new Refusal(429, 'You have reached the AI builder limit.', 'BOT_AI_BUILD_LIMIT');
    }
    const id = randomUUID();
    const result = buildWorkflow(prompt);
    world.table(buildsTable).set(id, { id, botId: bot.id, createdAt: world.isoNow(), result });
    return answer(call, { buildId: id });
  });

  api.get('/api/bots/:id/builds/:buildId', (call) => {
    const { world, bot } = requireTeamCall(call);
    const build = world.table(buildsTable).get(call.req.param('buildId'));
    // Also catches an unknown build id, because undefined never equals the id of the bot.
    if (build?.botId !== bot.id) throw unknownBot();
    return answer(call, progressOf(build, world.now()));
  });
}
