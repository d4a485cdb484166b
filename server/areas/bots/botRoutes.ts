/*
 * Serves the routes with which people list, create, edit, publish and administer bots. Each route
 * on a single bot first passes one of three gates, for the team, for editors or for the owner,
 * which also fetch the row. Edits go to the draft, guarded by draftVersion, while publishing
 * copies the draft into a numbered version that later edits leave alone. Changed rows are saved
 * whole, mostly through answerBot, which also builds the answer. Switching a bot on or off and
 * publishing also touch its schedules or runs.
 */
import { createHash, randomBytes, randomUUID } from 'node:crypto';
import { noGrants } from '../../../src/bots/workflow/grants.ts';
import { type BotAppearance, botCategories, botColors } from '../../../src/contract/bots.ts';
import type { BotGrants } from '../../../src/contract/botWorkflow.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { searchForName } from '../../../src/lib/searchText.ts';
import { choiceField, filledField, listField, switchField } from '../../fields.ts';
import {
  type Api,
  answer,
  type Call,
  HOOKS_PATH,
  Refusal,
  readBody,
  requireUserId,
  searchParam,
  textField,
} from '../../http.ts';
import { findUserByName } from '../../rows/users.ts';
import type { World } from '../../world.ts';
import {
  type BotAccess,
  type BotRow,
  botsTable,
  buildsTable,
  cancelRun,
  deleteTalk,
  forgetTalk,
  mayTalkTo,
  publishedOf,
  requireBotOwner,
  requireTeamBot,
  roleOnBot,
  runsOfBot,
  saveBot,
  talksTable,
  unknownBot,
  versionOf,
} from './botRows.ts';
import { botDetail, draftSummary, publishedSummary } from './botViews.ts';
import { openTalk } from './talking.ts';
import { checkDraft, checkPublishable } from './workflow/checkWorkflow.ts';
import { hasPython } from './workflow/python.ts';
import { replanSchedules } from './workflow/schedules.ts';
import { approvedHosts } from './workflow/services.ts';

const MOST_LISTED = 100;

interface TeamCall extends BotAccess {
  world: World;
  userId: number;
}

/**
 * The gate for reading: any role will do, and somebody without one gets the same 404 as for an
 * unknown bot.
 */
export function requireTeamCall(call: Call): TeamCall {
  const world = call.get('world');
  const userId = requireUserId(call);
  return { world, userId, ...requireTeamBot(world, call.req.param('id') ?? '', userId) };
}

/**
 * Lets owners and editors through. The 403 can name the reason, as a viewer may see the bot
 * anyway.
 */
export function requireEditorCall(call: Call): TeamCall {
  const team = requireTeamCall(call);
  if (team.role !== 'viewer') return team;
  throw new Refusal(403, 'You have view-only access to this bot.', 'BOT_READ_ONLY');
}

function requireOwnerCall(call: Call): TeamCall {
  const world = call.get('world');
  const userId = requireUserId(call);
  const bot = requireBotOwner(world, call.req.param('id') ?? '', userId);
  // requireBotOwner returns just the row, and only for an owner, so the role can be filled in
  // here.
  return { world, userId, bot, role: 'owner' };
}

/** Answers the bot as it is after the change. */
function answerBot(call: Call, { world, role }: TeamCall, bot: BotRow): Response {
  // Saves first and shows the saved row. The role is the one the caller had before the change.
  return answer(call, { bot: botDetail(world, { bot: saveBot(world, bot), role }) });
}

/**
 * Counts edits of the draft, not publications. The comparison is strict, so a missing version is
 * refused as well.
 */
function requireDraft(bot: BotRow, version: unknown): void {
  if (version === bot.draftVersion) return;
  throw new Refusal(409, 'This draft changed on another device.', 'BOT_DRAFT_CHANGED');
}

function readAppearance(value: unknown): BotAppearance {
  const refuse = (code: string) => new Refusal(422, 'Check the profile of the bot.', code);
  if (!isRecord(value)) throw refuse('INVALID_BOT_PROFILE');
  const { avatar, intro } = value;
  const isPhoto = typeof avatar === 'string' && avatar.startsWith('data:image/jpeg;base64,');
  // Null means no picture, while a missing avatar is refused. The limit counts characters of the
  // data URL; base64 takes 4 for 3 bytes, so the picture itself may have about 67,000 bytes.
  if (avatar !== null && !(isPhoto && avatar.length <= 90_000)) throw refuse('INVALID_BOT_AVATAR');
  // Taking the entry from the list instead of the input turns an unknown value into a known
  // colour; the category works alike.
  const color = botColors.find((known) => known === value.color);
  const category = botCategories.find((known) => known === value.category);
  const isIntro = typeof intro === 'string' && intro.length <= 280;
  if (color === undefined || category === undefined || !isIntro)
    throw refuse('INVALID_BOT_PROFILE');
  // Built from four checked fields, so anything else in the input is dropped.
  return { avatar, color, intro, category };
}

function readGrants(body: Record<string, unknown>): BotGrants {
  const hosts = listField(body, 'hosts', 100).map(String);
  // One host off the approved list refuses the whole request, and nothing is saved.
  if (hosts.some((host) => !approvedHosts().includes(host))) {
    throw new Refusal(422, 'Choose an approved service host.', 'BOT_HTTP_HOST_NOT_APPROVED');
  }
  return {
    web: switchField(body, 'web'),
    ai: switchField(body, 'ai'),
    python: switchField(body, 'python'),
    records: switchField(body, 'records'),
    boards: listField(body, 'boards', 100).map(String),
    hosts,
  };
}

function addListRoutes(api: Api): void {
  api.get('/api/bots/catalog', (call) => {
    requireUserId(call);
    return answer(call, { pythonAvailable: hasPython(call.get('world')) });
  });

  api.get('/api/bots', (call) => {
    const userId = requireUserId(call);
    const bots = call
      .get('world')
      .table(botsTable)
      .filter((bot) => roleOnBot(bot, userId) !== undefined);
    return answer(call, { bots: bots.map(draftSummary) });
  });

  api.get('/api/bots/directory', (call) => {
    const userId = requireUserId(call);
    const isWanted = searchForName(searchParam(call));
    const bots = call
      .get('world')
      .table(botsTable)
      .filter((bot) => bot.enabled && mayTalkTo(bot, userId))
      .map(publishedSummary)
      .filter(({ name, handle }) => isWanted(`${name} ${handle}`));
    // Cut only after the search, so a match far down the table is still found.
    return answer(call, { bots: bots.slice(0, MOST_LISTED) });
  });

  api.post('/api/bots', async (call) => {
    const body = await readBody(call);
    const world = call.get('world');
    const userId = requireUserId(call);
    const handle = textField(body, 'handle', 100);
    // One letter and 4 to 31 more characters make 5 to 32 in all: bot_a passes, bots is too short.
    // Capitals are refused, not converted.
    if (!/^[a-z][a-z0-9_]{4,31}$/.test(handle)) {
      throw new Refusal(422, 'This username is not valid.', 'INVALID_BOT_HANDLE');
    }
    // Nothing is awaited from here to saveBot, so no other request in this process can take the
    // handle in between. Keep it that way.
    if (world.table(botsTable).find((bot) => bot.handle === handle) !== undefined) {
      throw new Refusal(409, 'That bot username is already taken.', 'BOT_HANDLE_TAKEN');
    }
    choiceField(body, 'language', ['en', 'fa']);
    // The fields are checked while the row is being built, so a refusal leaves no half-made bot.
    // It starts private, switched off and unpublished.
    const bot = saveBot(world, {
      id: randomUUID(),
      name: filledField(body, 'name', 80),
      handle,
      description: '',
      appearance: null,
      members: [{ userId, role: 'owner' }],
      definition: checkDraft(body.definition),
      draftVersion: 1,
      publishedVersion: null,
      versions: [],
      visibility: 'private',
      enabled: false,
      grants: noGrants,
      credentials: [],
      webhookToken: null,
    });
    return answer(call, { bot: botDetail(world, { bot, role: 'owner' }) });
  });
}

function addDraftRoutes(api: Api): void {
  api.get('/api/bots/:id', (call) => {
    const team = requireTeamCall(call);
    return answer(call, { bot: botDetail(team.world, team) });
  });

  api.patch('/api/bots/:id', async (call) => {
    // The body is awaited before the bot is fetched. The other way round, another request could
    // change the row during the wait, and the save below would overwrite that change.
    const body = await readBody(call);
    const team = requireEditorCall(call);
    requireDraft(team.bot, body.version);
    // Touches the draft only; the published versions stay in their list. An appearance left out of
    // the body is kept, and the raised draftVersion makes other open copies stale.
    return answerBot(call, team, {
      ...team.bot,
      definition: checkDraft(body.definition),
      name: filledField(body, 'name', 80),
      description: textField(body, 'description', 1000),
      appearance:
        body.appearance === undefined ? team.bot.appearance : readAppearance(body.appearance),
      draftVersion: team.bot.draftVersion + 1,
    });
  });

  api.post('/api/bots/:id/publish', async (call) => {
    const body = await readBody(call);
    const owner = requireOwnerCall(call);
    const { world, bot } = owner;
    requireDraft(bot, body.version);
    // Comes before any save, so a draft that fails here leaves the bot as it was.
    checkPublishable(world, bot);
    // Counts on from the last version in the list: 1 for the first publication, 4 after 3. It is
    // independent of draftVersion.
    const version = (bot.versions.at(-1)?.version ?? 0) + 1;
    const { name, description, appearance, definition, grants } = bot;
    const face = { name, description, appearance };
    // The grants are copied too, since capabilitiesOf later allows only what both this version and
    // the bot itself grant.
    const published = { ...face, version, createdAt: world.isoNow(), definition, grants };
    const changed = saveBot(world, {
      ...bot,
      visibility: choiceField(body, 'visibility', ['private', 'public']),
      publishedVersion: version,
      versions: [...bot.versions, published],
      // A paused bot stays paused: its owner may prepare it in peace.
      enabled: bot.enabled || bot.publishedVersion === null,
    });
    // Runs once the new version is saved, because the schedules belong to the published version.
    replanSchedules(world, changed);
    // Saves this same row a second time, so a change that a step in between made to the bot's row
    // would be lost.
    return answerBot(call, owner, changed);
  });

  api.post('/api/bots/:id/restore', async (call) => {
    // Two different numbers: draftVersion guards the present draft, version names the publication
    // to copy from.
    const { draftVersion, version } = await readBody(call);
    const team = requireEditorCall(call);
    requireDraft(team.bot, draftVersion);
    // Input that is no number becomes NaN, which equals no version, and so ends in the 404.
    const published = versionOf(team.bot, Number(version));
    if (published === undefined) throw unknownBot();
    const { definition } = published;
    // Brings back only the workflow; name, description, appearance and grants stay as they are in
    // the draft. Nothing is published by this.
    return answerBot(call, team, {
      ...team.bot,
      definition,
      draftVersion: team.bot.draftVersion + 1,
    });
  });
}

export function deleteBot(world: World, bot: BotRow): void {
  // forgetTalk removes messages, runs and records but leaves the talk itself, hence the second
  // call.
  for (const talk of world.table(talksTable).filter(({ botId }) => botId === bot.id)) {
    forgetTalk(world, talk);
    deleteTalk(world, talk);
  }
  // Builds hang on the bot and not on a talk, so the loop above does not reach them.
  world.table(buildsTable).deleteWhere(({ botId }) => botId === bot.id);
  world.table(botsTable).delete(bot.id);
}

function addOwnerRoutes(api: Api): void {
  api.put('/api/bots/:id/grants', async (call) => {
    const body = await readBody(call);
    const owner = requireOwnerCall(call);
    // Replaces all grants at once. Access taken away here also ends for the published version,
    // while added access waits for the next publication.
    return answerBot(call, owner, { ...owner.bot, grants: readGrants(body) });
  });

  api.put('/api/bots/:id/enabled', async (call) => {
    const enabled = switchField(await readBody(call), 'enabled');
    const owner = requireOwnerCall(call);
    // Saved before schedules or runs are touched, so that work finds the new state in the table.
    const bot = saveBot(owner.world, { ...owner.bot, enabled });
    // Switching off cancels the runs of all people with this bot; cancelRun skips those that have
    // already ended.
    if (enabled) replanSchedules(owner.world, bot);
    else for (const run of runsOfBot(owner.world, bot.id)) cancelRun(owner.world, run);
    return answerBot(call, owner, bot);
  });

  api.delete('/api/bots/:id', (call) => {
    const { world, bot } = requireOwnerCall(call);
    deleteBot(world, bot);
    return call.body(null, 204);
  });

  api.post('/api/bots/:id/members', async (call) => {
    const body = await readBody(call);
    const owner = requireOwnerCall(call);
    // Owner is not on offer, so this route cannot make a second one.
    const role = choiceField(body, 'role', ['viewer', 'editor', 'remove']);
    const user = findUserByName(owner.world, textField(body, 'username', 100).trim());
    if (user === undefined) throw new Refusal(404, 'This person was not found.');
    // Without this the owner's entry could be replaced or removed below, and nobody would pass
    // requireOwnerCall any more.
    if (user.id === owner.userId) throw new Refusal(400, 'The owner stays the owner.');
    // The old entry is dropped first, so a new role replaces it. A second entry would have no
    // effect, as roleOnBot takes the first.
    const others = owner.bot.members.filter(({ userId }) => userId !== user.id);
    const members = role === 'remove' ? others : [...others, { userId: user.id, role }];
    return answerBot(call, owner, { ...owner.bot, members });
  });

  api.post('/api/bots/:id/credentials', async (call) => {
    const body = await readBody(call);
    const owner = requireOwnerCall(call);
    const host = textField(body, 'host', 253);
    // Looks at the bot's present grants, not at those of the published version, so a host can get
    // its credential before publishing.
    if (!owner.bot.grants.hosts.includes(host)) {
      throw new Refusal(422, 'Grant access to this service first.', 'BOT_HTTP_HOST_NOT_GRANTED');
    }
    const credential = {
      id: randomUUID(),
      name: filledField(body, 'name', 80),
      host,
      secret: filledField(body, 'secret', 8192),
    };
    const credentials = [...owner.bot.credentials, credential];
    return answerBot(call, owner, { ...owner.bot, credentials });
  });

  api.delete('/api/bots/:id/credentials/:credentialId', (call) => {
    const { world, bot } = requireOwnerCall(call);
    // An unknown id removes nothing and still answers 204, so a repeated delete does no harm.
    const credentials = bot.credentials.filter(({ id }) => id !== call.req.param('credentialId'));
    saveBot(world, { ...bot, credentials });
    return call.body(null, 204);
  });

  api.post('/api/bots/:id/webhook', (call) => {
    const { world, bot, userId } = requireOwnerCall(call);
    // 32 random bytes become 43 characters. The token itself appears only in this answer; the row
    // keeps its hash, and a new one replaces the old, which then no longer matches.
    const token = randomBytes(32).toString('base64url');
    saveBot(world, { ...bot, webhookToken: hashToken(token) });
    if (publishedOf(bot) !== undefined) openTalk(world, bot, userId);
    return answer(call, { path: `${HOOKS_PATH}/${bot.id}`, token });
  });
}

/**
 * Without a salt the same token always gives the same 64 characters, so a token that comes in can
 * be hashed and compared with the stored value.
 */
export const hashToken = (token: string) => createHash('sha256').update(token).digest('hex');

/**
 * The list routes go first: their catalog and directory paths also fit the :id pattern that
 * addDraftRoutes registers.
 */
export function addBotRoutes(api: Api): void {
  addListRoutes(api);
  addDraftRoutes(api);
  addOwnerRoutes(api);
}
