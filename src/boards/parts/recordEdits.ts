import { hashKey } from '@tanstack/react-query';
import { mergeEntries } from './mergeEntries';

/** What one person has changed of a record that others change, too. */
export interface Edits<Fields extends object> {
  /** Shown in place of what the record says. */
  typed: Partial<Fields>;
  /** What the record said when they began to change the field. */
  over: Partial<Fields>;
  /** As they last saved it, or tried to: when the record says this, nobody else has changed it. */
  sent: Partial<Fields>;
}

/** The order of values counts, the order of an object's fields does not. */
const isSame = (a: unknown, b: unknown) => hashKey([a]) === hashKey([b]);

const namesOf = <Fields extends object>(fields: Fields) => Object.keys(fields) as (keyof Fields)[];

function pick<Fields extends object>(
  fields: Partial<Fields>,
  isWanted: (name: keyof Fields) => boolean,
): Partial<Fields> {
  const wanted: Partial<Fields> = {};
  for (const name of namesOf(fields)) if (isWanted(name)) wanted[name] = fields[name];
  return wanted;
}

export function changeFields<Fields extends object>(
  { typed, over, sent }: Edits<Fields>,
  record: Fields,
  change: Partial<Fields>,
): Edits<Fields> {
  return {
    typed: { ...typed, ...change },
    over: { ...pick<Fields>(record, (name) => name in change), ...over },
    sent,
  };
}

/** Without the changes of these fields: they say what the record says from now on. */
export function giveUp<Fields extends object>(
  { typed, over, sent }: Edits<Fields>,
  names: readonly (keyof Fields)[],
): Edits<Fields> {
  const isKept = (name: keyof Fields) => !names.includes(name);
  return { typed: pick(typed, isKept), over: pick(over, isKept), sent: pick(sent, isKept) };
}

/** Without what the record says by now. */
export function settle<Fields extends object>(edits: Edits<Fields>, record: Fields): Edits<Fields> {
  const { typed, sent } = edits;
  const settled = namesOf(typed).filter(
    (name) =>
      isSame(typed[name], record[name]) &&
      // Whoever takes a change back while it is saved will differ from the record soon.
      (!(name in sent) || isSame(sent[name], record[name])),
  );
  return settled.length === 0 ? edits : giveUp(edits, settled);
}

export const findChanges = <Fields extends object>({ typed }: Edits<Fields>, record: Fields) =>
  namesOf(typed).filter((name) => !isSame(typed[name], record[name]));

/** The changed fields that somebody else has changed, too, since this person began to. */
export const findConflicts = <Fields extends object>(edits: Edits<Fields>, record: Fields) =>
  findChanges(edits, record).filter(
    (name) => !isSame(edits.over[name], record[name]) && !isSame(edits.sent[name], record[name]),
  );

/**
 * With what others have made of these fields. In a list, each entry was changed by itself, and what was changed here stays.
 */
export function takeOver<Fields extends object>(
  edits: Edits<Fields>,
  record: Fields,
  names: readonly (keyof Fields)[],
): Edits<Fields> {
  const { typed, over } = edits;
  const merged: Partial<Fields> = {};
  for (const name of names) {
    const [before, mine, theirs] = [over[name], typed[name], record[name]];
    if (Array.isArray(before) && Array.isArray(mine) && Array.isArray(theirs)) {
      merged[name] = mergeEntries(before, mine, theirs) as Fields[typeof name];
    }
  }
  return changeFields(giveUp(edits, names), record, merged);
}

/** After `sent` was saved as `saved`; what was typed meanwhile goes on from there. */
export function afterSaving<Fields extends object>(
  { typed, over }: Edits<Fields>,
  sent: Fields,
  saved: Fields,
): Edits<Fields> {
  const savedNow = pick<Fields>(saved, (name) => name in typed);
  const isDone = (name: keyof Fields) => isSame(typed[name], sent[name]);
  return { typed: { ...typed, ...pick(savedNow, isDone) }, over, sent: savedNow };
}

/** Whether it holds more than was saved. */
export const isUnsaved = <Fields extends object>({ typed, sent }: Edits<Fields>) =>
  namesOf(typed).some((name) => !isSame(typed[name], sent[name]));
