import type { RoomParticipant } from '@/calls/rooms/roomStore';

const PANEL_WIDTH = 340;
const SHAPE = 16 / 9;

export interface Size {
  width: number;
  height: number;
}

/** How many people one page of the grid shows. */
export function tilesPerPage({ width, height }: Size, isPanelOpen: boolean): number {
  const free = isPanelOpen ? width - PANEL_WIDTH : width;
  if (free < 520) return height < 700 ? 4 : 6;
  if (free < 900) return 9;
  return free < 1400 ? 16 : 25;
}

/** The columns and rows in which tiles of 16:9 come out largest. */
export function bestGridShape(count: number, { width, height }: Size) {
  if (count <= 1) return { cols: 1, rows: 1 };
  const isPortrait = width / Math.max(height, 1) < 1;
  let best = { cols: 1, rows: count };
  let bestScore = Number.NEGATIVE_INFINITY;
  for (let cols = 1; cols <= count; cols += 1) {
    const rows = Math.ceil(count / cols);
    const cell = { width: width / cols, height: height / rows };
    const tileWidth = Math.min(cell.width, SHAPE * cell.height);
    const distortion = Math.abs(Math.log(cell.width / cell.height / SHAPE));
    const tooWide = isPortrait && cols > rows ? 0.3 : 0;
    // Not a number for a stage that has no size yet: no shape wins then.
    const score = tileWidth * (1 - distortion * 0.15 - tooWide);
    if (score > bestScore) {
      best = { cols, rows };
      bestScore = score;
    }
  }
  return best;
}

type Ranked = Pick<
  RoomParticipant,
  'identity' | 'joinedAt' | 'isLocal' | 'camOn' | 'screenOn' | 'handRaised' | 'isSpeaking'
>;

/**
 * Brings who matters now to the first page, and moves nobody else. `previous` is the last result: whoever came to the
 * first page stays there until somebody more important needs the place.
 */
export function orderTiles(
  previous: readonly string[],
  participants: readonly Ranked[],
  pageSize: number,
  pinned: string | null,
): string[] {
  const people = new Map(participants.map((person) => [person.identity, person]));
  const known = new Set(previous);
  const newcomers = participants
    .filter(({ identity }) => !known.has(identity))
    .sort((one, other) => one.joinedAt - other.joinedAt);
  const order = [
    ...previous.filter((identity) => people.has(identity)),
    ...newcomers.map(({ identity }) => identity),
  ];

  const priority = (identity: string): number => {
    const person = people.get(identity);
    return (
      (identity === pinned ? 1000 : 0) +
      (person?.screenOn ? 500 : 0) +
      (person?.handRaised ? 200 : 0) +
      (person?.isSpeaking ? 100 : 0)
    );
  };
  const keepScore = (identity: string): number => {
    const person = people.get(identity);
    return priority(identity) + (person?.isLocal ? 50 : 0) + (person?.camOn ? 10 : 0);
  };

  const first = order.slice(0, pageSize);
  const rest = order.slice(pageSize);
  const candidates = rest
    .filter((identity) => priority(identity) > 0)
    .sort((one, other) => priority(other) - priority(one));
  for (const candidate of candidates) {
    const scores = first.map(keepScore);
    const lowest = Math.min(...scores);
    const place = scores.lastIndexOf(lowest);
    const displaced = first[place];
    if (displaced === undefined || lowest >= priority(candidate)) continue;
    first[place] = candidate;
    rest[rest.indexOf(candidate)] = displaced;
  }
  return [...first, ...rest];
}

/** Who gets the large picture. It stays with the last other person who spoke. */
export function pickSpotlight(
  participants: readonly Pick<RoomParticipant, 'identity' | 'isLocal' | 'screenOn'>[],
  pinned: string | null,
  activeSpeaker: string | null,
  previous: string | null,
): string | null {
  const find = (identity: string | null) =>
    participants.find((person) => person.identity === identity);
  const speaker = find(activeSpeaker);
  const chosen =
    find(pinned) ??
    participants.find(({ screenOn, isLocal }) => screenOn && !isLocal) ??
    participants.find(({ screenOn }) => screenOn) ??
    (speaker?.isLocal ? undefined : speaker) ??
    find(previous) ??
    participants.find(({ isLocal }) => !isLocal) ??
    participants[0];
  return chosen?.identity ?? null;
}
