/*
 * Reads a member's answer to an agreement and works out which options suit everybody who answered.
 * readAnswer turns the request into a checked StoredAgreementAnswer; matchAnswers then holds every
 * option against every answer by means of obstacles. Either there are matches, or each member gets
 * hints about what stood in the way on their own side.
 */
import type {
  AgreementAnswer,
  AgreementOption,
  PrivateHint,
  StoredAgreementAnswer,
} from '../../../src/contract/together.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { listField, numberField } from '../../fields.ts';
import { Refusal, type Sent, textField } from '../../http.ts';

const DAY_MINUTES = 1440;
const MINUTE = 60_000;

function isFree(at: string, { from, to, offset }: StoredAgreementAnswer): boolean {
  // Minutes since the epoch, which began at midnight UTC, plus the member's offset: 23:30 UTC with
  // an offset of 60 becomes minute 30 of the next day.
  const sinceMidnight = Math.floor(Date.parse(at) / MINUTE) + offset;
  // The remainder keeps the sign in JavaScript, so -30 would stay -30; adding a day and taking it
  // again gives 1410.
  const minute = ((sinceMidnight % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES;
  // Both ends belong to the span. When from is later than to, it runs over midnight: 1320 to 360
  // means 22:00 to 06:00, so minute 30 is free and minute 720 is not.
  return from <= to ? minute >= from && minute <= to : minute >= from || minute <= to;
}

/** What stands between this answer and the option; nothing: it works. */
function obstacles(
  { id, cost, at }: AgreementOption,
  answer: StoredAgreementAnswer,
): PrivateHint['changes'] {
  // A distance the member left out counts as 0 and never rules an option out.
  const distance = answer.distances[id] ?? 0;
  const changes: PrivateHint['changes'] = [];
  if (cost > answer.budget) changes.push({ kind: 'budget', value: cost });
  if (distance > answer.maxDistance) changes.push({ kind: 'distance', value: distance });
  if (at !== null && !isFree(at, answer)) changes.push({ kind: 'time' });
  if (answer.excluded.includes(id)) changes.push({ kind: 'excluded' });
  return changes;
}

interface AgreementResult {
  matches: string[];
  /** By member, of the own limits alone: they tell nothing of the others. */
  hints: Record<number, PrivateHint[]>;
}

export function matchAnswers(
  options: readonly AgreementOption[],
  answers: Readonly<Record<number, StoredAgreementAnswer>>,
): AgreementResult {
  const everyone = Object.entries(answers);
  // The preferred options play no part here. Without a single answer every option matches, because
  // every holds on an empty list.
  const matches = options.filter((option) =>
    everyone.every(([, answer]) => obstacles(option, answer).length === 0),
  );
  if (matches.length > 0) return { matches: matches.map(({ id }) => id), hints: {} };
  // Options that suit this member are left out. With a budget of 40, an option costing 50 gives a
  // budget change with the value 50.
  const hintsFor = (answer: StoredAgreementAnswer) =>
    options
      .map((option) => ({ optionId: option.id, changes: obstacles(option, answer) }))
      .filter(({ changes }) => changes.length > 0);
  return {
    matches: [],
    hints: Object.fromEntries(everyone.map(([userId, answer]) => [userId, hintsFor(answer)])),
  };
}

function readClock(body: Sent<AgreementAnswer>, name: 'from' | 'to'): number {
  // Accepts 00:00 to 23:59 with two digits each, so 07:45 becomes 465, while 7:45 and 24:00 are
  // refused.
  const [, hours, minutes] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(textField(body, name, 5)) ?? [];
  if (hours === undefined) throw new Refusal(400, `The field ${name} is not a time of day.`);
  return Number(hours) * 60 + Number(minutes);
}

export function readAnswer(
  body: Sent<AgreementAnswer>,
  options: readonly AgreementOption[],
): StoredAgreementAnswer {
  const ids = options.map(({ id }) => id);
  const readIds = (name: 'preferred' | 'excluded') => {
    const named = listField(body, name, ids.length);
    // Going through the known ids rather than the sent ones drops unknown and repeated ids and
    // keeps the order of the options.
    return ids.filter((id) => named.includes(id));
  };
  const distances = isRecord(body.distances) ? body.distances : {};
  const known = ids.filter((id) => distances[id] !== undefined);
  return {
    budget: numberField(body, 'budget', 0, 1_000_000_000),
    from: readClock(body, 'from'),
    to: readClock(body, 'to'),
    maxDistance: numberField(body, 'maxDistance', 0, 20_000),
    preferred: readIds('preferred'),
    excluded: readIds('excluded'),
    distances: Object.fromEntries(known.map((id) => [id, numberField(distances, id, 0, 20_000)])),
    offset: numberField(body, 'offset', -DAY_MINUTES, DAY_MINUTES),
  };
}
