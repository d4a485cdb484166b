import {
  type BotAppearance,
  type BotBuildResult,
  type BotCollectedRecord,
  type BotCredential,
  type BotMessage,
  type BotRole,
  type BotRun,
  type BotSource,
  isRunOpen,
} from '../../../src/contract/bots.ts';
import type { BotGrants, WorkflowDefinition } from '../../../src/contract/botWorkflow.ts';
import { Refusal } from '../../http.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';

/** The owner of the bots and boards that come with the server. */
export const SERVER_ID = 0;

/** What people see of a bot. */
export interface BotFace {
  name: string;
  description: string;
  appearance: BotAppearance | null;
}

/** Never changes any more: people agreed to it. */
export interface PublishedVersion extends BotFace {
  version: number;
  createdAt: string;
  definition: WorkflowDefinition;
  grants: BotGrants;
}

export interface BotRow extends BotFace {
  id: string;
  handle: string;
  members: { userId: number; role: BotRole }[];
  definition: WorkflowDefinition;
  draftVersion: number;
  publishedVersion: number | null;
  versions: PublishedVersion[];
  visibility: 'private' | 'public';
  enabled: boolean;
  grants: BotGrants;
  credentials: (BotCredential & { secret: string })[];
  /** SHA-256 of the token, hexadecimal. */
  webhookToken: string | null;
}

/** What one person and one bot have with each other. */
export interface TalkRow {
  botId: string;
  userId: number;
  activityAt: string;
  pinnedAt: string | null;
  archived: boolean;
  consentVersion: number | null;
  /** The newest message that was seen; ids rise. */
  readUpTo: string;
  memory: Record<string, string>;
  /** When each schedule of the published version comes next, in milliseconds. */
  schedules: Record<string, number>;
}

export interface BotMessageRow extends BotMessage {
  botId: string;
  userId: number;
  operationId: string | null;
}

export interface RunRow extends BotRun {
  botId: string;
  text: string;
  args: string;
  operationId: string | null;
  /** The step that comes next, or waits for its answer. */
  nodeId: string | null;
  /** Milliseconds; of a sleeping run. */
  wakeAt: number | null;
  /** Results of the steps so far, by their ids. */
  values: Record<string, string>;
  /** Pages that the next message names. */
  sources: BotSource[];
}

interface RecordRow extends BotCollectedRecord {
  botId: string;
  userId: number;
}

export interface BuildRow {
  id: string;
  botId: string;
  createdAt: string;
  /** Null when nothing came of the idea. */
  result: BotBuildResult | null;
}

export const botsTable = defineTable<BotRow>('bots');
export const talksTable = defineTable<TalkRow>('botTalks');
export const botMessagesTable = defineTable<BotMessageRow>('botMessages');
export const runsTable = defineTable<RunRow>('botRuns');
export const recordsTable = defineTable<RecordRow>('botRecords');
export const buildsTable = defineTable<BuildRow>('botBuilds');

interface OfTalk {
  botId: string;
  userId: number;
}
const talkKey = ({ botId, userId }: OfTalk) => `${botId}:${userId}`;
const messagesByTalk: Index<BotMessageRow> = talkKey;
const runsByTalk: Index<RunRow> = talkKey;
const runsByBot: Index<RunRow> = ({ botId }) => botId;
const recordsByBot: Index<RecordRow> = ({ botId }) => botId;
const talksByUser: Index<TalkRow> = ({ userId }) => userId;

export const messagesOfTalk = (world: World, talk: OfTalk) =>
  world.table(botMessagesTable).where(messagesByTalk, talkKey(talk));
export const runsOfTalk = (world: World, talk: OfTalk) =>
  world.table(runsTable).where(runsByTalk, talkKey(talk));
export const runsOfBot = (world: World, botId: string) =>
  world.table(runsTable).where(runsByBot, botId);
export const recordsOfBot = (world: World, botId: string) =>
  world.table(recordsTable).where(recordsByBot, botId);
export const talksOfUser = (world: World, userId: number) =>
  world.table(talksTable).where(talksByUser, userId);

export const findTalk = (world: World, talk: OfTalk) => world.table(talksTable).get(talkKey(talk));
export const saveTalk = (world: World, talk: TalkRow) =>
  world.table(talksTable).set(talkKey(talk), talk);
export const deleteTalk = (world: World, talk: OfTalk) =>
  world.table(talksTable).delete(talkKey(talk));

export const saveBot = (world: World, bot: BotRow) => world.table(botsTable).set(bot.id, bot);
export const saveRun = (world: World, run: RunRow) => world.table(runsTable).set(run.id, run);

/** The newest one, which may have ended; a run that still goes on comes before any other. */
export function currentRun(world: World, talk: OfTalk): RunRow | undefined {
  const runs = runsOfTalk(world, talk);
  return runs.findLast(isRunOpen) ?? runs.at(-1);
}

export function cancelRun(world: World, run: RunRow): void {
  if (isRunOpen(run)) saveRun(world, { ...run, status: 'cancelled', nodeId: null, wakeAt: null });
}

export function publishedOf(bot: BotRow): PublishedVersion | undefined {
  return versionOf(bot, bot.publishedVersion);
}

export function versionOf(bot: BotRow, version: number | null): PublishedVersion | undefined {
  return bot.versions.find((published) => published.version === version);
}

/** What the owner has taken back since ends at once, what was added later waits for the next version. */
export function capabilitiesOf(bot: BotRow, published: PublishedVersion): BotGrants {
  const { grants } = published;
  return {
    web: grants.web && bot.grants.web,
    ai: grants.ai && bot.grants.ai,
    python: grants.python && bot.grants.python,
    records: grants.records && bot.grants.records,
    boards: grants.boards.filter((id) => bot.grants.boards.includes(id)),
    hosts: grants.hosts.filter((host) => bot.grants.hosts.includes(host)),
  };
}

export function roleOnBot(bot: BotRow, userId: number): BotRole | undefined {
  return bot.members.find((member) => member.userId === userId)?.role;
}

export function ownerOf(bot: BotRow): number {
  return bot.members.find(({ role }) => role === 'owner')?.userId ?? SERVER_ID;
}

export function unknownBot(): Refusal {
  return new Refusal(404, 'This bot is unavailable or you do not have access.', 'BOT_NOT_FOUND');
}

export interface BotAccess {
  bot: BotRow;
  role: BotRole;
}

/** For the owner and the team. */
export function requireTeamBot(world: World, botId: string, userId: number): BotAccess {
  const bot = world.table(botsTable).get(botId);
  const role = bot && roleOnBot(bot, userId);
  if (bot === undefined || role === undefined) throw unknownBot();
  return { bot, role };
}

export function requireBotOwner(world: World, botId: string, userId: number): BotRow {
  const { bot, role } = requireTeamBot(world, botId, userId);
  if (role === 'owner') return bot;
  throw new Refusal(403, 'Only the bot owner can do this.', 'BOT_OWNER_REQUIRED');
}

export function mayTalkTo(bot: BotRow, userId: number): boolean {
  const isOpenToUser = bot.visibility === 'public' || roleOnBot(bot, userId) !== undefined;
  return bot.publishedVersion !== null && isOpenToUser;
}

/** Everything that the bot and this person had with each other, but for the conversation's place in the list. */
export function forgetTalk(world: World, talk: OfTalk): void {
  const { botId, userId } = talk;
  for (const { id } of messagesOfTalk(world, talk)) world.table(botMessagesTable).delete(id);
  for (const { id } of runsOfTalk(world, talk)) world.table(runsTable).delete(id);
  for (const record of recordsOfBot(world, botId)) {
    if (record.userId === userId) world.table(recordsTable).delete(record.id);
  }
}
