/*
 * Works out the daily quests from a day number and measures a game record against them. The day
 * alone picks the quests, their order and their targets, so devices on the same day ask for the
 * same things without exchanging them. zubiAdventure joins that choice with the progress in the
 * record and the translated texts. Nothing here reads a clock or changes the record.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

/** What is done once a day, and the field of the record that keeps it. */
export const questFlags = {
  feed: 'fed',
  rest: 'rested',
  pet: 'petted',
  play: 'played',
  explore: 'explored',
  story: 'story',
  glow: 'glow',
  echo: 'echo',
  orbit: 'orbit',
  peek: 'peek',
  bloom: 'bloom',
} as const;

export type FlagQuestId = keyof typeof questFlags;
type CountedQuestId = 'messages' | 'chat';
export type QuestId = FlagQuestId | CountedQuestId;

/** What quests read of a game. */
export interface QuestRecord extends Record<(typeof questFlags)[FlagQuestId], boolean> {
  day: number;
  /** Adventures ever claimed: the age of the pet. */
  completedDays: number;
  /** −1: never. */
  lastClaimDay: number;
  /**
   * Progress is the length of this list, so an id must be in it only once to count once.
   */
  messageIds: string[];
  chatIds: string[];
}

export interface ZubiQuest {
  id: QuestId;
  target: number;
  value: number;
  title: string;
  detail: string;
}

export interface ZubiAdventure {
  /** The growth day that is being won, or the one just won. */
  number: number;
  quests: ZubiQuest[];
  claimed: boolean;
  /**
   * Stays true after the claim, so look at claimed as well before offering the reward.
   */
  ready: boolean;
  /** How many quests are complete. */
  done: number;
}

/** The day chooses one of each, by their order. */
const pools = {
  social: ['messages', 'chat'],
  care: ['feed', 'rest', 'pet'],
  game: ['play', 'glow', 'echo', 'orbit', 'peek', 'bloom'],
  wander: ['explore', 'story'],
} as const satisfies Record<string, readonly QuestId[]>;

const questTexts: Record<QuestId, readonly [title: string, detail: string]> = {
  messages: [text('Send {0} messages'), text('Real conversations, little connections.')],
  chat: [text('Open {0} conversations'), text('Drop in on someone. Presence is a kind of care.')],
  feed: [text('Feed your little friend'), text('One delicious treat for today.')],
  rest: [text('Give Zubi a cozy rest'), text('Three quiet seconds to recharge.')],
  pet: [text('Give Zubi a nuzzle'), text('Tap your friend. They’ve been waiting.')],
  play: [text('Win a round of Star Pairs'), text('Find all three pairs in 8 moves.')],
  glow: [text('Catch 4 moon motes'), text('Tap the drifting lights. No rush.')],
  echo: [text('Replay Echo Lights'), text('Watch four glows, then play them back.')],
  orbit: [text('Walk the Star Path'), text('Tap stars 1 through 5 in order.')],
  peek: [text('Win a game of Peekaboo'), text('Find Zubi behind the moonflowers three times.')],
  bloom: [text('Finish Petal Sort'), text('Tuck every petal into its matching bowl.')],
  explore: [text('Wander through Explore'), text('Open Explore and see what’s new.')],
  story: [text('Peek at a story'), text('Watch a story or share one of your own.')],
};

/** The remainder that is never negative, for days before 1970. */
const modulo = (value: number, by: number) => ((value % by) + by) % by;

/**
 * The list must not be empty: a remainder by zero is NaN, and the cast would hide the undefined
 * that follows.
 */
const pick = <T>(list: readonly T[], at: number): T => list[modulo(at, list.length)] as T;

/**
 * The social pool alternates, so messages falls on even days and chat on odd ones. Halving the day
 * moves the target on at each turn: messages asks for 2, 3 and 4 on days 0, 2 and 4, chat for 1
 * and 2 on days 1 and 3. By the bare parity, chat would have the same target each time.
 */
export function questTarget(id: QuestId, day: number): number {
  const everyOther = Math.floor(day / 2);
  if (id === 'messages') return 2 + modulo(everyOther, 3);
  if (id === 'chat') return 1 + modulo(everyOther, 2);
  return 1;
}

export function questsOfDay(day: number): QuestId[] {
  const chosen = [
    pick(pools.social, day),
    pick(pools.care, day),
    pick(pools.game, day),
    pick(pools.wander, day + 1),
  ];
  // Turns the list by the day, so that no pool keeps its place. Day 5 chooses chat, pet, bloom,
  // explore and shows pet, bloom, explore, chat.
  return chosen.map((_, place) => pick(chosen, place + day));
}

/**
 * Counts stop at the target, so five messages of three read as 3.
 */
function questValue(id: QuestId, target: number, record: QuestRecord): number {
  if (id === 'messages') return Math.min(target, record.messageIds.length);
  if (id === 'chat') return Math.min(target, record.chatIds.length);
  return record[questFlags[id]] ? 1 : 0;
}

export function zubiAdventure(record: QuestRecord): ZubiAdventure {
  const quests = questsOfDay(record.day).map((id): ZubiQuest => {
    const target = questTarget(id, record.day);
    const [title, detail] = questTexts[id];
    return {
      id,
      target,
      value: questValue(id, target, record),
      title:
        id === 'chat' && target === 1
          ? translate('Open a conversation')
          : translate(title, [target]),
      detail: translate(detail),
    };
  });
  const done = quests.filter(({ value, target }) => value >= target).length;
  const claimed = record.lastClaimDay === record.day;
  // With 5 completed days this is 6 before today's claim and 5 after it, as the claim has then
  // been counted.
  return {
    number: Math.max(1, record.completedDays + (claimed ? 0 : 1)),
    quests,
    claimed,
    ready: done === quests.length,
    done,
  };
}
