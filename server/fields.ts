/*
 * Reads single fields out of a request body whose values may be of any type, and gives them back
 * with a definite type. What does not fit ends in a thrown `Refusal` with status 400, so callers
 * go on only with checked values. A missing field reads as undefined and is refused like a wrong
 * type.
 */
import { isPositiveId } from '../src/lib/ids.ts';
import { Refusal } from './http.ts';
import type { World } from './world.ts';

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;

function refuseField(name: string): never {
  throw new Refusal(400, `The field ${name} is missing or not valid.`);
}

function isUuid(value: unknown): value is string {
  return typeof value === 'string' && UUID.test(value);
}

export function uuidField<Body extends object>(body: Body, name: keyof Body & string): string {
  const value: unknown = body[name];
  return isUuid(value) ? value : refuseField(name);
}

/**
 * Compares strictly, so "1" does not match the choice 1. The `??` matters: with `||` the valid
 * choices false and 0 would be refused.
 */
export function choiceField<Choice extends string | number | boolean, Body extends object>(
  body: Body,
  name: keyof Body & string,
  choices: readonly Choice[],
): Choice {
  return choices.find((choice) => choice === body[name]) ?? refuseField(name);
}

export function switchField<Body extends object>(body: Body, name: keyof Body & string): boolean {
  const value: unknown = body[name];
  return typeof value === 'boolean' ? value : refuseField(name);
}

export function idField<Body extends object>(body: Body, name: keyof Body & string): number {
  const value: unknown = body[name];
  return isPositiveId(value) ? value : refuseField(name);
}

/**
 * Both bounds are allowed and fractions pass; NaN fails the comparisons and is refused.
 */
export function numberField<Body extends object>(
  body: Body,
  name: keyof Body & string,
  least: number,
  most: number,
): number {
  const value: unknown = body[name];
  const isInside = typeof value === 'number' && value >= least && value <= most;
  return isInside ? value : refuseField(name);
}

/** Without the white space around it, and not empty. */
export function filledField<Body extends object>(
  body: Body,
  name: keyof Body & string,
  longest: number,
): string {
  const value: unknown = body[name];
  const text = typeof value === 'string' ? value.trim() : '';
  // The length counts after trimming, so surrounding spaces do not use up the limit.
  return text !== '' && text.length <= longest ? text : refuseField(name);
}

export function listField<Body extends object>(
  body: Body,
  name: keyof Body & string,
  most: number,
): unknown[] {
  const value: unknown = body[name];
  return Array.isArray(value) && value.length <= most ? value : refuseField(name);
}

/** As this server writes times, whatever the zone of the given text. */
export function timeField<Body extends object>(body: Body, name: keyof Body & string): string {
  const value: unknown = body[name];
  // The pattern comes first because `Date.parse` also accepts looser forms.
  // "2030-05-01T12:00:00+02:00" becomes "2030-05-01T10:00:00.000Z"; a text without a zone is read
  // in the zone of the server process.
  const time =
    typeof value === 'string' && /^\d{4}-\d\d-\d\dT/.test(value) ? Date.parse(value) : NaN;
  return Number.isNaN(time) ? refuseField(name) : new Date(time).toISOString();
}

export function futureField<Body extends object>(
  world: World,
  body: Body,
  name: keyof Body & string,
): string {
  const time = timeField(body, name);
  // Measured by the clock of the world, not of the machine; a time equal to now is refused.
  if (Date.parse(time) > world.now()) return time;
  throw new Refusal(400, 'Choose a time that is still ahead.');
}
