import { createHmac, timingSafeEqual } from 'node:crypto';

/** What a token allows: to be this person in this room. */
export interface JoinGrant {
  room: string;
  identity: string;
  name: string;
  metadata: string;
  /** The sign-in under which it was asked for; it ends with that. */
  session: string;
}

const ALGORITHM = 'HS256';

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const signatureOf = (text: string, secret: string) =>
  createHmac('sha256', secret).update(text).digest();

/** A JSON web token with the claims that kits for such servers know. */
export function signJoinToken(secret: string, grant: JoinGrant, expiresAt: number): string {
  const { room, identity, name, metadata, session } = grant;
  const claims = {
    sub: identity,
    name,
    metadata,
    session,
    exp: Math.floor(expiresAt / 1000),
    video: { room, roomJoin: true },
  };
  const text = `${encode({ alg: ALGORITHM, typ: 'JWT' })}.${encode(claims)}`;
  return `${text}.${signatureOf(text, secret).toString('base64url')}`;
}

/** Null for whatever this server has not signed, or only for another time. */
export function readJoinToken(secret: string, token: string, now: number): JoinGrant | null {
  const end = token.lastIndexOf('.');
  const text = token.slice(0, Math.max(end, 0));
  const signature = Buffer.from(token.slice(end + 1), 'base64url');
  const expected = signatureOf(text, secret);
  if (signature.length !== expected.length || !timingSafeEqual(signature, expected)) return null;
  const claims = JSON.parse(Buffer.from(text.split('.')[1] ?? '', 'base64url').toString());
  if (claims.exp * 1000 <= now) return null;
  const { sub: identity, name, metadata, session, video } = claims;
  return { room: video.room, identity, name, metadata, session };
}
