/*
 * Lists the games with the quest each one counts for and the words the lobby shows. The types of
 * ids and quests are taken from that list, and a map made from it leads from a quest back to its
 * game.
 */
import { text } from '@/i18n/text';
import type { QuestId } from '@/pet/rules/quests';

export const petGames = [
  {
    id: 'pairs',
    quest: 'play',
    title: text('Star Pairs'),
    kind: text('Memory'),
    blurb: text('Find three matching pairs in eight moves.'),
  },
  {
    id: 'glow',
    quest: 'glow',
    title: text('Moon Motes'),
    kind: text('Catch'),
    blurb: text('Tap four drifting lights. No rush.'),
  },
  {
    id: 'echo',
    quest: 'echo',
    title: text('Echo Lights'),
    kind: text('Memory'),
    blurb: text('Watch the orbs, then play the same song back.'),
  },
  {
    id: 'orbit',
    quest: 'orbit',
    title: text('Star Path'),
    kind: text('Trace'),
    blurb: text('Tap the stars in order, one through five.'),
  },
  {
    id: 'peek',
    quest: 'peek',
    title: text('Peekaboo'),
    kind: text('Find'),
    blurb: text('Find Zubi behind the moonflowers three times.'),
  },
  {
    id: 'bloom',
    quest: 'bloom',
    title: text('Petal Sort'),
    kind: text('Sort'),
    blurb: text('Tuck every petal into its matching bowl.'),
  },
] as const;

/**
 * as const above keeps the ids and quests as literals; without it these types would widen to
 * string.
 */
export type PetGame = (typeof petGames)[number];
export type GameId = PetGame['id'];
export type GameQuestId = PetGame['quest'];

const games = new Map<QuestId, GameId>(petGames.map(({ id, quest }) => [quest, id]));

export const isGameQuest = (quest: QuestId): quest is GameQuestId => games.has(quest);
/**
 * The cast holds because a GameQuestId comes from petGames, which also fills the map: 'play' gives
 * 'pairs'. Narrow other quests with isGameQuest first.
 */
export const gameOfQuest = (quest: GameQuestId): GameId => games.get(quest) as GameId;
