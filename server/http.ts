import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { type Context, Hono, type MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { getCookie, setCookie } from 'hono/cookie';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { isRecord } from '../src/lib/isRecord.ts';
import {
  endAllSessions,
  endSession,
  findSession,
  SESSION_SECONDS,
  type SessionRow,
} from './sessions.ts';
import type { World } from './world.ts';

interface Env {
  Bindings: HttpBindings;
  Variables: {
    world: World;
    session: SessionRow | undefined;
    /** Whether the answer depends on who asks. */
    isForSession?: boolean;
  };
}
export type Api = Hono<Env>;
export type Call = Context<Env>;

/** A refusal as the contract words it: a text for people, a code for the client. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string,
  ) {
    super(message);
  }
}

const REAUTH_MILLISECONDS = 5 * 60_000;

export function requireSession(call: Call): SessionRow {
  const session = call.get('session');
  if (session === undefined) throw new Refusal(401, 'Please sign in.');
  call.set('isForSession', true);
  return session;
}

/** A body takes its time to arrive: by then the account may be gone, or its device removed. */
export function requireSameSession(call: Call): void {
  const before = call.get('session');
  const session = findSession(call.get('world'), before?.id);
  call.set('session', session);
  if (call.get('isForSession') && session === undefined) throw new Refusal(401, 'Please sign in.');
}

/** The address that the caller has in the network. */
export function addressOf(call: Call): string | null {
  return call.env.incoming.socket.remoteAddress?.replace(/^::ffff:/, '') ?? null;
}

export function requireUserId(call: Call): number {
  return requireSession(call).userId;
}

/** For changes that need the password to have been proven a short while ago. */
export function requireRecentProof(call: Call): SessionRow {
  const session = requireSession(call);
  if (call.get('world').now() - session.provenAt > REAUTH_MILLISECONDS) {
    throw new Refusal(403, 'Confirm your password to continue.', 'REAUTH_REQUIRED');
  }
  return session;
}

export function setSessionCookie(call: Call, session: SessionRow | null): void {
  setCookie(call, call.get('world').sessionCookie, session?.id ?? '', {
    path: '/',
    httpOnly: true,
    sameSite: 'Lax',
    secure: new URL(call.req.url).protocol === 'https:',
    maxAge: session === null ? 0 : SESSION_SECONDS,
  });
}

/** The calling session itself ends only when its answer is out, or the client could take it for a failure. */
export function endSessionsWithAnswer(call: Call): void {
  const world = call.get('world');
  const { id, userId } = requireSession(call);
  endAllSessions(world, userId, id);
  call.env.outgoing.once('close', () => endSession(world, id));
}

/** What a client sent: names as agreed, but any field may be missing or of another type. */
export type Sent<Request> = { readonly [Name in keyof Request]?: unknown };

/** In memory a body is there several times over, and whoever sends it may have no account. */
const LONGEST_BODY = 32 * 1024 * 1024;
const limitBody = bodyLimit({
  maxSize: LONGEST_BODY,
  onError: () => {
    throw new Refusal(413, 'This is too much at once.');
  },
});

export async function readBody<Request extends object = Record<string, unknown>>(
  call: Call,
): Promise<Sent<Request>> {
  await limitBody(call, async () => undefined);
  const raw = await call.req.text();
  requireSameSession(call);
  if (raw === '') return {};
  try {
    const body: unknown = JSON.parse(raw);
    if (isRecord(body)) return body as Sent<Request>;
  } catch {
    // Refused below.
  }
  throw new Refusal(400, 'The request is not valid JSON.');
}

/** What people search for, also as "@name". */
export function searchParam(call: Call): string {
  return (call.req.query('q') ?? '').trim().replace(/^@/, '').toLowerCase();
}

export function limitParam(call: Call, fallback: number, largest = 1000): number {
  const limit = Number(call.req.query('limit') || fallback);
  return Number.isInteger(limit) && limit > 0 ? Math.min(limit, largest) : fallback;
}

export function idParam(call: Call, name: string): number {
  const id = Number(call.req.param(name));
  if (!Number.isSafeInteger(id) || id <= 0) throw new Refusal(404, 'Not found.');
  return id;
}

export function textField<Body extends object>(
  body: Body,
  name: keyof Body & string,
  longest = 10_000,
): string {
  const value: unknown = body[name];
  if (typeof value !== 'string' || value.length > longest) {
    throw new Refusal(400, `The field ${name} is missing or not valid.`);
  }
  return value;
}

function sameText(a: string, b: string): boolean {
  const left = Buffer.from(a);
  const right = Buffer.from(b);
  return left.length === right.length && timingSafeEqual(left, right);
}

export function issueCsrfToken(call: Call): string {
  const token = getCookie(call, 'csrf_token') || randomBytes(24).toString('base64url');
  setCookie(call, 'csrf_token', token, { path: '/', sameSite: 'Lax', maxAge: SESSION_SECONDS });
  return token;
}

/** Called from outside with a token of their own; the cookies of a browser mean nothing there. */
export const HOOKS_PATH = '/api/bot-hooks';

const checkCsrf: MiddlewareHandler<Env> = async (call, next) => {
  const isOwnCall = !call.req.path.startsWith(`${HOOKS_PATH}/`);
  if (isOwnCall && !['GET', 'HEAD', 'OPTIONS'].includes(call.req.method)) {
    const sent = call.req.header('X-CSRF-Token') ?? '';
    const expected = getCookie(call, 'csrf_token') ?? '';
    if (expected === '' || !sameText(sent, expected)) throw new Refusal(403, 'Invalid CSRF token');
  }
  await next();
};

/**
 * Browsers send a request again by themselves when a connection that served before breaks without an answer. One
 * that no browser can read, with two lengths, makes the request fail for good.
 */
function loseAnswer(call: Call): void {
  const { outgoing } = call.env;
  // What ends with the answer is over before the client can ask for it.
  outgoing.emit('close');
  outgoing.socket?.end('HTTP/1.1 200 OK\r\nContent-Length: 1\r\nContent-Length: 2\r\n\r\n');
  call.res = RESPONSE_ALREADY_SENT;
}

const strikeFaults: MiddlewareHandler<Env> = async (call, next) => {
  const fault = call.get('world').faults.take(call.req.path, call.req.method);
  if (fault?.kind === 'delay') await new Promise((done) => setTimeout(done, fault.ms ?? 0));
  if (fault?.kind === 'refuse') {
    const { status = 500, error = 'The server could not do this.', code } = fault;
    throw new Refusal(status, error, code);
  }
  await next();
  if (fault?.kind === 'lose-answer') loseAnswer(call);
};

/** The frame of every API area: world, session, token check, errors and the faults of tests. */
export function createApi(findWorld: (call: Call) => World): Api {
  const api: Api = new Hono<Env>();
  api.use(async (call, next) => {
    const world = findWorld(call);
    call.set('world', world);
    call.set('session', findSession(world, getCookie(call, world.sessionCookie)));
    await next();
    if (!call.res.headers.has('Cache-Control')) call.header('Cache-Control', 'no-store');
    // Devices hold their own clock against it.
    call.header('Date', new Date(world.now()).toUTCString());
  });
  api.use(strikeFaults, checkCsrf);
  api.notFound((call) =>
    call.json({ error: 'This server does not offer that yet.', code: 'NOT_BUILT' }, 501),
  );
  api.onError((error, call) => {
    if (error instanceof Refusal) {
      const status = error.status as ContentfulStatusCode;
      return call.json({ error: error.message, code: error.code }, status);
    }
    call.get('world')?.log(`${call.req.method} ${call.req.path}: ${error.stack ?? error}`);
    return call.json({ error: 'The server failed.' }, 500);
  });
  return api;
}

/** Answers JSON; tests may have fields taken out of it. */
export function answer<Body = unknown>(
  call: Call,
  body: Body,
  status: ContentfulStatusCode = 200,
): Response {
  return call.json(call.get('world').faults.withoutStripped(body) as object, status);
}
