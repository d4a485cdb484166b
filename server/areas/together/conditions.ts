/*
 * Reads the condition under which a conditional item opens and releases the item once it holds.
 * Conditions are tested in two ways: releaseIfMet checks one item when called, and releaseWaiting
 * goes through the stored items when a board or poll changes or somebody comes online. Location
 * and manual approval are never met by that test; for a location, hasArrived judges a reported
 * position instead.
 */
import type { UnlockRule } from '../../../src/contract/together.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { choiceField, futureField, numberField, uuidField } from '../../fields.ts';
import { Refusal, textField } from '../../http.ts';
import type { SocketArea } from '../../sockets.ts';
import type { World } from '../../world.ts';
import { boardsTable, requireBoard, whenBoardChanges } from '../boards/store.ts';
import { pollsTable, whenPollChanges } from '../polls/pollStore.ts';
import { type ConditionalRow, saveItem, type TogetherRow, togetherTable } from './items.ts';

const ruleTypes = ['at', 'delay', 'location', 'board', 'poll', 'online', 'manual'] as const;
/**
 * In seconds: ten years of 365 days.
 */
const LONGEST_DELAY = 10 * 365 * 86_400;
const EARTH_RADIUS = 6_371_000;

export function readRule(
  world: World,
  rule: unknown,
  userId: number,
  dialogId: number,
): UnlockRule {
  if (!isRecord(rule)) throw new Refusal(400, 'The condition is missing.');
  const type = choiceField(rule, 'type', ruleTypes);
  switch (type) {
    case 'at':
      return { type, at: futureField(world, rule, 'at') };
    case 'delay': {
      const seconds = numberField(rule, 'seconds', 1, LONGEST_DELAY);
      // The delay is fixed to a point in time when the rule is read, so isMet can treat it like
      // 'at'. The seconds are kept beside it.
      return { type, seconds, at: new Date(world.now() + seconds * 1000).toISOString() };
    }
    case 'location':
      return {
        type,
        label: textField(rule, 'label', 100),
        lat: numberField(rule, 'lat', -90, 90),
        lng: numberField(rule, 'lng', -180, 180),
        radius: numberField(rule, 'radius', 100, 5000),
      };
    case 'board': {
      // Needs access to the board for the user who sets the rule, so nobody can tie an item to a
      // board they cannot open.
      const { board } = requireBoard(world, uuidField(rule, 'boardId'), userId);
      const card = board.content.cards.find(({ id }) => id === rule.cardId);
      if (card === undefined) throw new Refusal(404, 'This card was not found.');
      return { type, boardId: board.id, cardId: card.id, label: textField(rule, 'label', 200) };
    }
    case 'poll': {
      const poll = world.table(pollsTable).get(uuidField(rule, 'pollId'));
      // Covers an unknown poll as well: its dialogId is then undefined and equals no conversation.
      if (poll?.dialogId !== dialogId) throw new Refusal(404, 'This poll was not found.');
      return { type, pollId: poll.id };
    }
    default:
      // Left for 'online' and 'manual', which carry no details.
      return { type };
  }
}

function isMet(world: World, { rule, creatorId, recipientId }: ConditionalRow): boolean {
  switch (rule.type) {
    case 'at':
    case 'delay':
      return rule.at !== undefined && Date.parse(rule.at) <= world.now();
    case 'online':
      return world.hub.isOnline(creatorId) && world.hub.isOnline(recipientId);
    case 'board': {
      const cards = world.table(boardsTable).get(rule.boardId)?.content.cards;
      // If the board or the card no longer exists this is undefined, not true, and the item stays
      // pending.
      return cards?.find(({ id }) => id === rule.cardId)?.completed === true;
    }
    case 'poll':
      return typeof world.table(pollsTable).get(rule.pollId)?.closedAt === 'string';
    default:
      // A place is reported by the recipient, an approval by the creator.
      return false;
  }
}

/** The item, released if its condition holds by now. */
export function releaseIfMet<Row extends TogetherRow>(world: World, item: Row): Row {
  // A released item comes back unchanged before its rule is looked at, so it stays released even
  // if the card is reopened or somebody goes offline.
  if (item.kind !== 'conditional' || item.status !== 'pending' || !isMet(world, item)) return item;
  return saveItem(world, { ...item, status: 'released' });
}

/** For conditions that hold for a moment only: nobody may be reading the item just then. */
function releaseWaiting(world: World, type: UnlockRule['type']): void {
  for (const item of world.table(togetherTable).all()) {
    // The type merely narrows the search; releaseIfMet tests the rule itself again, so items whose
    // card or poll was not the one that changed stay pending.
    if (item.kind === 'conditional' && item.rule.type === type) releaseIfMet(world, item);
  }
}

whenBoardChanges((world) => releaseWaiting(world, 'board'));
whenPollChanges((world) => releaseWaiting(world, 'poll'));

export const togetherSockets: SocketArea = {
  onPresence: (world, _userId, online) => {
    // Going offline cannot make the condition true, so only coming online starts a search.
    if (online) releaseWaiting(world, 'online');
  },
};

interface Position {
  lat: number;
  lng: number;
}

/**
 * The haversine formula, on a sphere. Two points one degree of latitude apart on the same meridian
 * come out at about 111,195 metres.
 */
function metresBetween(a: Position, b: Position): number {
  const radians = (degrees: number) => (degrees * Math.PI) / 180;
  const height = Math.sin(radians(b.lat - a.lat) / 2) ** 2;
  const width = Math.sin(radians(b.lng - a.lng) / 2) ** 2;
  const chord = height + Math.cos(radians(a.lat)) * Math.cos(radians(b.lat)) * width;
  // Rounding can lift the value just above 1 for points on opposite sides of the globe, and asin
  // would then give NaN.
  return 2 * EARTH_RADIUS * Math.asin(Math.sqrt(Math.min(1, chord)));
}

/** A position that is vaguer than the place is large proves nothing. */
export function hasArrived(rule: UnlockRule, position: Position & { accuracy: number }): boolean {
  // The type check comes first because only a location rule has coordinates and a radius. With a
  // radius of 100, a report from the very centre with an accuracy of 150 fails, while one 80
  // metres away with an accuracy of 30 passes.
  return (
    rule.type === 'location' &&
    position.accuracy <= rule.radius &&
    metresBetween(rule, position) <= rule.radius
  );
}
