/*
 * Keeps two kinds of short-lived rows in the world's tables: tickets that are redeemed once, and
 * counters that limit attempts. Both measure time with the world's clock, so lifetimes and periods
 * are in milliseconds. For a limit, callers pair refuseTooMany, which only reads, with
 * countAttempt, which only writes.
 */
import { randomBytes } from 'node:crypto';
import { Refusal } from './http.ts';
import { defineTable } from './tables.ts';
import type { World } from './world.ts';

interface TicketRow {
  purpose: string;
  expiresAt: number;
  content: unknown;
}

const ticketsTable = defineTable<TicketRow>('tickets');

/** A random id that stands for `content`, for one purpose, once and for a limited time. */
export function issueTicket(
  world: World,
  purpose: string,
  lifetime: number,
  content: unknown,
): string {
  const table = world.table(ticketsTable);
  // Tickets nobody redeemed are cleared out here, whatever their purpose.
  table.deleteWhere((ticket) => ticket.expiresAt <= world.now());
  const id = randomBytes(24).toString('base64url');
  table.set(id, { purpose, expiresAt: world.now() + lifetime, content });
  return id;
}

export function redeemTicket<Content>(
  world: World,
  purpose: string,
  id: unknown,
): Content | undefined {
  if (typeof id !== 'string') return undefined;
  const table = world.table(ticketsTable);
  const ticket = table.get(id);
  // A ticket presented for another purpose is refused but not used up.
  if (ticket?.purpose !== purpose) return undefined;
  // Deleted before the expiry is looked at, so a late ticket is spent too. The content's type is
  // the caller's word and is not checked.
  table.delete(id);
  return ticket.expiresAt > world.now() ? (ticket.content as Content) : undefined;
}

interface AttemptsRow {
  count: number;
  until: number;
}

const attemptsTable = defineTable<AttemptsRow>('attempts');

/** Guessing must not get anywhere: past `limit` attempts within `period` everything is refused. */
export function refuseTooMany(world: World, what: string, limit: number, code?: string): void {
  const attempts = world.table(attemptsTable).get(what);
  // With a limit of 5, counts up to 4 pass and 5 is refused, until the period ends.
  if (attempts === undefined || attempts.until <= world.now() || attempts.count < limit) return;
  throw new Refusal(429, 'Too many attempts. Please wait a few minutes and try again.', code);
}

export function countAttempt(world: World, what: string, period: number): void {
  const table = world.table(attemptsTable);
  const attempts = table.get(what);
  if (attempts === undefined || attempts.until <= world.now()) {
    table.deleteWhere((old) => old.until <= world.now());
    table.set(what, { count: 1, until: world.now() + period });
  } else table.set(what, { ...attempts, count: attempts.count + 1 });
}
