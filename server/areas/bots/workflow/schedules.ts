import type { World } from '../../../world.ts';
import {
  type BotRow,
  botsTable,
  mayTalkTo,
  publishedOf,
  type RunRow,
  runsTable,
  saveTalk,
  type TalkRow,
  talksTable,
} from '../botRows.ts';
import { goOn, isInWork, startRun } from './runs.ts';

/** After a long pause of the server, more than these would only bury the conversation. */
const MOST_MISSED = 100;
const MINUTE = 60_000;

function schedulesOf(bot: BotRow): Map<string, number> {
  const triggers = publishedOf(bot)?.definition.nodes ?? [];
  return new Map(
    triggers
      .filter(({ type, config }) => type === 'trigger' && config.kind === 'schedule')
      .map(({ id, config }) => [id, Number(config.minutes) * MINUTE]),
  );
}

/** Every person who has opened the conversation has a rhythm of their own, from now on. */
export function planSchedules(world: World, bot: BotRow, talk: TalkRow): TalkRow {
  const now = world.now();
  const schedules = Array.from(schedulesOf(bot), ([id, interval]) => [id, now + interval]);
  return saveTalk(world, { ...talk, schedules: Object.fromEntries(schedules) });
}

export function replanSchedules(world: World, bot: BotRow): void {
  for (const talk of world.table(talksTable).all()) {
    if (talk.botId === bot.id) planSchedules(world, bot, talk);
  }
}

interface Due {
  time: number;
  begin: () => void;
}

function dueRun(world: World, run: RunRow): Due | null {
  const time = run.status === 'sleeping' ? (run.wakeAt ?? 0) : Date.parse(run.createdAt);
  // A server that stopped in the middle of a step left its run behind.
  const isLeft = (run.status === 'running' || run.status === 'queued') && !isInWork(world, run);
  if (run.status !== 'sleeping' && !isLeft) return null;
  return { time, begin: () => goOn(world, run, time) };
}

function dueSchedules(world: World, talk: TalkRow, now: number): Due[] {
  if (Object.keys(talk.schedules).length === 0) return [];
  const bot = world.table(botsTable).get(talk.botId);
  if (bot === undefined || !bot.enabled || !mayTalkTo(bot, talk.userId)) return [];
  return Array.from(schedulesOf(bot), ([nodeId, interval]) => {
    const planned = talk.schedules[nodeId] ?? Number.POSITIVE_INFINITY;
    const skipped = Math.max(0, Math.floor((now - planned) / interval) - MOST_MISSED);
    const time = planned + skipped * interval;
    const begin = () => {
      const schedules = { ...talk.schedules, [nodeId]: time + interval };
      saveTalk(world, { ...talk, schedules });
      startRun(world, { bot, userId: talk.userId, trigger: 'schedule', nodeId, text: '' }, time);
    };
    return { time, begin };
  });
}

/**
 * Does what has come due since the last call, in the order of time. Nobody sees the work of a bot but by asking this
 * server, so it is done when somebody asks: waits and schedules outlast a restart without any clock that runs.
 */
export function catchUp(world: World): void {
  const now = world.now();
  for (;;) {
    const runs = world.table(runsTable).all();
    const talks = world.table(talksTable).all();
    const [next] = [
      ...runs.flatMap((run) => dueRun(world, run) ?? []),
      ...talks.flatMap((talk) => dueSchedules(world, talk, now)),
    ]
      .filter(({ time }) => time <= now)
      .sort((a, b) => a.time - b.time);
    if (next === undefined) return;
    next.begin();
  }
}
