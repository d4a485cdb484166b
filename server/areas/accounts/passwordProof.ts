/*
 * Proves that a client knows an account's password without the password reaching the server. A
 * proof takes two requests: the first checks the client's public value, makes the server's half
 * from the stored verifier and keeps both as a ticket; the second redeems that ticket and checks
 * the client's answer against it. Wrong answers are counted by purpose and identity, and that
 * count is looked at when the next proof begins. Names without an account go the same way with
 * invented credentials, whose null user id makes the second step fail.
 */
import { createHmac, randomBytes } from 'node:crypto';
import { type Api, answer, Refusal, readBody, textField } from '../../http.ts';
import { findUser, requireUser, type UserRow } from '../../rows/users.ts';
import {
  answerProof,
  isUsablePublicValue,
  makeServerEphemeral,
  publicValue,
  type ServerSide,
} from '../../srp.ts';
import { defineTable } from '../../tables.ts';
import { countAttempt, issueTicket, redeemTicket, refuseTooMany } from '../../tickets.ts';
import type { World } from '../../world.ts';

type Body = Record<string, unknown>;
type Purpose = 'login' | 'reauth' | 'change-password' | 'delete-account';
/**
 * The user id is null for invented credentials, and finishPasswordProof relies on that to refuse
 * them.
 */
type Credentials = Pick<ServerSide, 'identity' | 'salt' | 'verifier'> & { userId: number | null };
type Exchange = Credentials & ServerSide;

/**
 * The time a client has between the two requests of one proof.
 */
const EXCHANGE_TIME = 2 * 60_000;
const ATTEMPTS = 10;
const ATTEMPTS_TIME = 5 * 60_000;

const secretsTable = defineTable<string>('secrets');

/**
 * The prefixes in the text (number, salt, password) give unrelated values for one name under the
 * same secret.
 */
function deriveSecretly(world: World, text: string): Buffer {
  const secrets = world.table(secretsTable);
  // Made at first need and kept, because another secret would give every invented name a new salt,
  // which an account's salt does not do.
  const secret =
    secrets.get('invented') ?? secrets.set('invented', randomBytes(32).toString('hex'));
  return createHmac('sha256', secret).update(text).digest();
}

/**
 * The lower-case identity makes every spelling of a name share one count of attempts.
 */
export function credentialsOf(user: UserRow): Credentials {
  const { id: userId, salt, verifier } = user;
  return { userId, identity: user.username.toLowerCase(), salt, verifier };
}

/**
 * For a name that nobody has: the same at every attempt, and like those of an account, so that nobody can find
 * out who is here.
 */
export function inventCredentials(world: World, identifier: string): Credentials {
  const name = identifier.toLowerCase();
  // One byte brought into 0 to 99: a byte of 237 gives 37.
  const number = deriveSecretly(world, `number:${name}`).readUInt8() % 100;
  const [mailbox = '', domain] = name.split('@');
  return {
    userId: null,
    identity: domain === undefined ? name : `${mailbox.replace(/\W/g, '_').slice(0, 28)}${number}`,
    salt: deriveSecretly(world, `salt:${name}`).toString('hex'),
    verifier: publicValue(deriveSecretly(world, `password:${name}`)),
  };
}

export function beginPasswordProof(
  world: World,
  purpose: Purpose,
  credentials: Credentials,
  body: Body,
): { salt: string; B: string; exchangeId: string } {
  const A = textField(body, 'A', 1000);
  if (!isUsablePublicValue(A)) throw new Refusal(400, 'The field A is not valid.');
  // Counted by identity, not by what was typed, so signing in by address and by username use up
  // the same ten attempts. The purpose in the key keeps failed logins from blocking a reauth.
  refuseTooMany(world, `${purpose}:${credentials.identity}`, ATTEMPTS);
  const ephemeral = makeServerEphemeral(credentials.verifier);
  // Keeps the verifier as it is now, so that the second step can notice a password change in
  // between.
  const exchange: Exchange = { ...credentials, ephemeral, A };
  const exchangeId = issueTicket(world, purpose, EXCHANGE_TIME, exchange);
  // Of the server's half, B alone goes out; the rest waits in the ticket.
  return { salt: credentials.salt, B: ephemeral.B, exchangeId };
}

/** Adds the route that begins a proof inside a session; `idField` names the exchange in its answer. */
export function addPasswordChallenge(
  api: Api,
  path: string,
  purpose: Purpose,
  idField: string,
): void {
  api.post(path, async (call) => {
    const credentials = credentialsOf(requireUser(call));
    const body = await readBody(call);
    const { exchangeId, ...challenge } = beginPasswordProof(
      call.get('world'),
      purpose,
      credentials,
      body,
    );
    return answer(call, { ...challenge, [idField]: exchangeId });
  });
}

/** Null when the proof is wrong, too late, or belongs to another account than `userId`. */
export function finishPasswordProof(
  world: World,
  purpose: Purpose,
  body: Body,
  exchangeId: unknown,
  userId?: number,
): { userId: number; M2: string } | null {
  const exchange = redeemTicket<Exchange>(world, purpose, exchangeId);
  // Without an exchange there is no identity to count the attempt against.
  if (exchange === undefined) return null;
  const M2 = answerProof(exchange, textField(body, 'M1', 100));
  // Invented credentials count as a wrong answer, so an unknown name runs into the same limit as a
  // real one.
  if (M2 === null || exchange.userId === null) {
    countAttempt(world, `${purpose}:${exchange.identity}`, ATTEMPTS_TIME);
    return null;
  }
  // The password may have been changed since the exchange began.
  if (findUser(world, exchange.userId)?.verifier !== exchange.verifier) return null;
  // Login passes no user id and takes the account from the exchange. With an id they must agree:
  // an exchange of account 7 finished for user 9 gives null.
  return (userId ?? exchange.userId) === exchange.userId ? { userId: exchange.userId, M2 } : null;
}

/** For changes inside a session, where 401 would sign the client out. */
export function requirePasswordProof(
  world: World,
  purpose: Purpose,
  body: Body,
  exchangeId: unknown,
  userId: number,
): string {
  const proof = finishPasswordProof(world, purpose, body, exchangeId, userId);
  if (proof === null) throw new Refusal(403, 'That password is not right.');
  return proof.M2;
}

export function newPasswordFields(
  body: Body,
  saltField: string,
  verifierField: string,
): { salt: string; verifier: string } {
  const salt = textField(body, saltField, 128);
  const verifier = textField(body, verifierField, 512);
  // The salt is 16 to 64 bytes in hex pairs, so 32 to 128 digits. The verifier must be exactly 512
  // digits, so a shorter number has to arrive padded with zeros.
  if (!/^([0-9a-f]{2}){16,64}$/i.test(salt) || !/^[0-9a-f]{512}$/i.test(verifier)) {
    throw new Refusal(400, 'The password could not be read. Please try again.');
  }
  if (!isUsablePublicValue(verifier)) throw new Refusal(400, 'The password is not usable.');
  return { salt, verifier };
}
