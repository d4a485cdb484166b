/*
 * Confirms that a person owns an email address, for signing up, recovering a password or adding an
 * address to an account. A code is made for the address first; sending it back correctly yields a
 * longer-lived ticket, and the final request hands in that ticket. Codes, attempts and tickets are
 * all bound to a purpose as well as an address, so a confirmation for one purpose does not serve
 * another.
 */
import { randomInt } from 'node:crypto';
import {
  type Api,
  answer,
  type Call,
  Refusal,
  readBody,
  requireRecentProof,
  textField,
} from '../../http.ts';
import { addUserChange } from '../../journal.ts';
import { findUserByEmail, normalizeEmail, requireUser, updateUser } from '../../rows/users.ts';
import { endAllSessions } from '../../sessions.ts';
import { defineTable } from '../../tables.ts';
import { countAttempt, issueTicket, redeemTicket, refuseTooMany } from '../../tickets.ts';
import type { World } from '../../world.ts';
import { newPasswordFields } from './passwordProof.ts';

type Body = Record<string, unknown>;
const purposes = ['signup', 'recover', 'add_email'] as const;
type Purpose = (typeof purposes)[number];

/**
 * Stored under purpose and address together, so a newer code replaces the older one for the same
 * pair.
 */
interface CodeRow {
  purpose: Purpose;
  email: string;
  /** Null where a recovery names an address that nobody has. */
  code: string | null;
  sentAt: number;
}

const MINUTE = 60_000;
const RESEND_SECONDS = 60;
const CODE_TIME = 10 * MINUTE;
const GUESSES = 5;
/** Long enough to choose a name and a password after the code. */
const TICKET_TIME = 60 * MINUTE;

const codesTable = defineTable<CodeRow>('emailCodes');

function emailField(body: Body): string {
  const email = normalizeEmail(textField(body, 'email', 254));
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
    throw new Refusal(400, 'Enter a valid email address.');
  }
  return email;
}

function purposeField(body: Body): Purpose {
  const purpose = purposes.find((known) => known === body.purpose);
  if (purpose === undefined) throw new Refusal(400, 'The field purpose is not valid.');
  return purpose;
}

/**
 * With ownId, people may confirm the address that is already their own; without it, any owner is a
 * conflict.
 */
function refuseTakenEmail(world: World, email: string, ownId?: number): void {
  const owner = findUserByEmail(world, email);
  if (owner !== undefined && owner.id !== ownId) {
    throw new Refusal(409, 'This email address already belongs to an account.');
  }
}

/** The confirmed address. The ticket is used up, so everything else is checked before. */
export function redeemEmailTicket(
  world: World,
  purpose: Purpose,
  body: Body,
  ownId?: number,
): string {
  const email = emailField(body);
  if (purpose !== 'recover') refuseTakenEmail(world, email, ownId);
  // The ticket holds the address it was issued for, so one earned with a different address is
  // refused here.
  if (redeemTicket(world, `email:${purpose}`, body.emailTicket) !== email) {
    throw new Refusal(400, 'Please confirm your email address again.');
  }
  return email;
}

/** The code that was last sent to an address: tests have no mailbox. */
export function lastCodeFor(world: World, email: string): string | null {
  // One address can have a code for each purpose; the latest sentAt wins.
  const codes = world.table(codesTable).filter((row) => row.email === normalizeEmail(email));
  return codes.toSorted((a, b) => b.sentAt - a.sentAt)[0]?.code ?? null;
}

async function sendCode(call: Call): Promise<Response> {
  const world = call.get('world');
  const body = await readBody(call);
  const purpose = purposeField(body);
  const email = emailField(body);
  if (purpose === 'add_email') requireUser(call);
  if (purpose === 'signup') refuseTakenEmail(world, email);

  const key = `${purpose}:${email}`;
  const earlier = world.table(codesTable).get(key);
  // The wait counts per purpose and address: after 59,999 ms a request is still refused, after
  // 60,000 ms it goes through.
  if (earlier !== undefined && world.now() - earlier.sentAt < RESEND_SECONDS * 1000) {
    throw new Refusal(429, 'A code was just sent. Please wait a minute before asking for another.');
  }
  // A recovery for an unknown address stores a row without a code and gets the same answer, so the
  // reply does not tell whether an account exists.
  const known = purpose !== 'recover' || findUserByEmail(world, email) !== undefined;
  // randomInt stays below 1,000,000, and padding keeps six digits: 42 becomes 000042.
  const code = known ? String(randomInt(1_000_000)).padStart(6, '0') : null;
  world.table(codesTable).set(key, { purpose, email, code, sentAt: world.now() });
  if (code !== null) world.log(`The code for ${email} is ${code}`);
  return answer(call, { email, resendAfterSeconds: RESEND_SECONDS, delivered: false });
}

async function verifyCode(call: Call): Promise<Response> {
  const world = call.get('world');
  const body = await readBody(call);
  const purpose = purposeField(body);
  const email = emailField(body);
  const key = `${purpose}:${email}`;
  refuseTooMany(world, `email:${key}`, GUESSES);
  const sent = world.table(codesTable).get(key);
  // A code of null, or no row at all, can never equal the text that was sent in, so neither can be
  // guessed.
  const right = sent?.code === textField(body, 'code', 20).trim();
  // A correct code that is older than ten minutes counts as a failed attempt too.
  if (sent === undefined || !right || world.now() - sent.sentAt > CODE_TIME) {
    countAttempt(world, `email:${key}`, CODE_TIME);
    throw new Refusal(400, 'That code is wrong or has expired.');
  }
  // A code works once; from here on the ticket stands for the confirmed address. Recovery also
  // returns the username, which the person may have forgotten.
  world.table(codesTable).delete(key);
  return answer(call, {
    email,
    emailTicket: issueTicket(world, `email:${purpose}`, TICKET_TIME, email),
    username: purpose === 'recover' ? findUserByEmail(world, email)?.username : undefined,
  });
}

export function addEmailArea(api: Api): void {
  api.post('/api/auth/email/send-code', sendCode);
  api.post('/api/auth/email/verify-code', verifyCode);

  api.post('/api/auth/email/attach', async (call) => {
    const world = call.get('world');
    const { userId } = requireRecentProof(call);
    const email = redeemEmailTicket(world, 'add_email', await readBody(call), userId);
    updateUser(world, userId, { email });
    addUserChange(world, userId);
    return answer(call, { email });
  });

  api.post('/api/auth/password/recover', async (call) => {
    const world = call.get('world');
    const body = await readBody(call);
    // Read before the ticket is redeemed, so that faulty fields do not cost the person their
    // ticket.
    const password = newPasswordFields(body, 'salt', 'verifier');
    const user = findUserByEmail(world, redeemEmailTicket(world, 'recover', body));
    // The account may have gone or changed its address in the time since the ticket was issued.
    if (user === undefined) throw new Refusal(400, 'Please confirm your email address again.');
    updateUser(world, user.id, password);
    // Sessions opened with the old password must not outlive it.
    endAllSessions(world, user.id);
    return call.body(null, 204);
  });
}
