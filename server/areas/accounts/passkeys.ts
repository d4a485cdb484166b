/*
 * Lets people add passkeys to their account, sign in with them, list them and remove them. Adding
 * and signing in both take two requests: the first returns options with a challenge, the second
 * brings the authenticator's signed answer, which is verified against that challenge and the site.
 * No state is kept between the two except the challenge's ticket, which runs out after five
 * minutes. Passkeys are stored by credential id and found by user through an index.
 */
import {
  type AuthenticatorTransportFuture,
  generateAuthenticationOptions,
  generateRegistrationOptions,
  verifyAuthenticationResponse,
  verifyRegistrationResponse,
} from '@simplewebauthn/server';
import { isRecord } from '../../../src/lib/isRecord.ts';
import {
  type Api,
  answer,
  type Call,
  Refusal,
  readBody,
  requireRecentProof,
  requireUserId,
  textField,
} from '../../http.ts';
import {
  findUser,
  findUserByName,
  requireUser,
  toServerUser,
  whenAccountDeleted,
} from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import { issueTicket, redeemTicket } from '../../tickets.ts';
import type { World } from '../../world.ts';
import { startSession } from './signIn.ts';

interface PasskeyRow {
  /** The credential id that the authenticator gave it, Base64url. */
  id: string;
  userId: number;
  publicKey: string;
  /** Rises with every use, unless the passkey is synced. */
  counter: number;
  transports: AuthenticatorTransportFuture[];
  label: string;
  syncedToCloud: boolean;
  /**
   * Null until the first sign-in with this passkey.
   */
  lastUsedAt: string | null;
}

const passkeysTable = defineTable<PasskeyRow>('passkeys');
const byUser: Index<PasskeyRow> = (passkey) => passkey.userId;

const PROMPT_TIME = 5 * 60_000;

function passkeysOf(world: World, userId: number): readonly PasskeyRow[] {
  return world.table(passkeysTable).where(byUser, userId);
}

/**
 * Picks what the client may see; the key, the counter and the owner stay on the server.
 */
function toPasskey({ id, label, syncedToCloud, lastUsedAt }: PasskeyRow) {
  return { id, label, syncedToCloud, lastUsedAt };
}

/** The site that passkeys belong to, as the browser sees it. */
function siteOf(call: Call): { expectedOrigin: string; expectedRPID: string } {
  // The origin keeps scheme and port, while the relying party id is the bare host name, as
  // WebAuthn expects.
  const { origin, hostname } = new URL(call.req.url);
  return { expectedOrigin: origin, expectedRPID: hostname };
}

/**
 * A challenge is itself a one-time ticket: it comes back inside the signed answer, which so needs no session to
 * be matched with its request.
 */
function newChallenge(world: World, purpose: string, content: unknown): Uint8Array<ArrayBuffer> {
  // The ticket's text is decoded to bytes because the library encodes them as Base64url again.
  // What comes back in the signed answer is then the ticket's own text, ready to be redeemed.
  return Uint8Array.from(
    Buffer.from(issueTicket(world, purpose, PROMPT_TIME, content), 'base64url'),
  );
}

function responseField(body: Record<string, unknown>): Record<string, unknown> {
  if (!isRecord(body.response)) throw new Refusal(400, 'The passkey could not be read.');
  return body.response;
}

async function registrationOptions(call: Call): Promise<Response> {
  const world = call.get('world');
  requireRecentProof(call);
  const user = requireUser(call);
  // A resident key lets the authenticator offer the account without a username, which signing in
  // without a name relies on. The excluded list stops a device from adding a second passkey for
  // the same account.
  return answer(
    call,
    await generateRegistrationOptions({
      rpName: 'Osmire',
      rpID: siteOf(call).expectedRPID,
      userID: new TextEncoder().encode(String(user.id)),
      userName: user.username,
      userDisplayName: user.displayName ?? user.username,
      challenge: newChallenge(world, 'passkey-registration', user.id),
      excludeCredentials: passkeysOf(world, user.id).map(({ id, transports }) => ({
        id,
        transports,
      })),
      authenticatorSelection: { residentKey: 'required', userVerification: 'required' },
    }),
  );
}

async function addPasskey(call: Call): Promise<Response> {
  const world = call.get('world');
  const { userId } = requireRecentProof(call);
  const body = await readBody(call);
  const label = textField(body, 'label', 100);
  const response = responseField(body);
  const { transports } = response;
  const { registrationInfo } = await verifyRegistrationResponse({
    response: {
      // The id that counts is the one inside the signed data.
      id: 'new',
      rawId: 'new',
      type: 'public-key',
      clientExtensionResults: {},
      response: {
        clientDataJSON: textField(response, 'clientDataJSON'),
        attestationObject: textField(response, 'attestationObject', 100_000),
      },
    },
    // Checking the challenge also redeems its ticket. The ticket holds the id of the user who
    // asked for it, so one issued to user 7 cannot add a passkey to user 8.
    expectedChallenge: (challenge) =>
      redeemTicket(world, 'passkey-registration', challenge) === userId,
    ...siteOf(call),
  }).catch(() => ({ registrationInfo: undefined }));
  // Whether verification threw or found the answer invalid, there is no registration info, and the
  // person gets one and the same refusal.
  if (registrationInfo === undefined) {
    throw new Refusal(400, 'This passkey could not be added. Please try again.');
  }
  const { credential, credentialBackedUp } = registrationInfo;
  // The public key is stored as Base64url text and turned back into bytes when a signature is
  // checked. The transports come unsigned from the client and are only hints for the browser, so
  // anything but an array becomes an empty list.
  const passkey = world.table(passkeysTable).set(credential.id, {
    id: credential.id,
    userId,
    publicKey: Buffer.from(credential.publicKey).toString('base64url'),
    counter: credential.counter,
    transports: Array.isArray(transports) ? transports : [],
    label,
    syncedToCloud: credentialBackedUp,
    lastUsedAt: null,
  });
  return answer(call, { passkey: toPasskey(passkey) });
}

async function signInOptions(call: Call): Promise<Response> {
  const world = call.get('world');
  const { username } = await readBody(call);
  // A missing name, an unknown name and an account without passkeys all lead to an empty list, and
  // so to the same kind of options.
  const user = typeof username === 'string' ? findUserByName(world, username) : undefined;
  const passkeys = user === undefined ? [] : passkeysOf(world, user.id);
  return answer(
    call,
    await generateAuthenticationOptions({
      rpID: siteOf(call).expectedRPID,
      challenge: newChallenge(world, 'passkey-login', null),
      userVerification: 'required',
      // Without a list the person may pick any passkey of this site.
      allowCredentials:
        passkeys.length === 0
          ? undefined
          : passkeys.map(({ id, transports }) => ({ id, transports })),
    }),
  );
}

async function signIn(call: Call): Promise<Response> {
  const world = call.get('world');
  const body = await readBody(call);
  const response = responseField(body);
  const passkey = world.table(passkeysTable).get(textField(body, 'credentialId', 2000));
  const user = passkey && findUser(world, passkey.userId);
  // One refusal serves an unknown credential, a missing account and a failed signature, so the
  // answer does not tell which it was.
  const refusal = new Refusal(401, 'This passkey does not belong to an account here.');
  if (passkey === undefined || user === undefined) throw refusal;
  // The id handed to the verification is the stored one; the client's credentialId only served to
  // find the row.
  const { id, publicKey, counter, transports } = passkey;
  const { verified, authenticationInfo } = await verifyAuthenticationResponse({
    response: {
      id,
      rawId: id,
      type: 'public-key',
      clientExtensionResults: {},
      response: {
        clientDataJSON: textField(response, 'clientDataJSON'),
        authenticatorData: textField(response, 'authenticatorData'),
        signature: textField(response, 'signature'),
      },
    },
    // Login tickets are issued with null as content, as nobody is known yet at that point. The
    // comparison must stay strict, so that undefined does not pass for a valid ticket.
    expectedChallenge: (challenge) => redeemTicket(world, 'passkey-login', challenge) === null,
    ...siteOf(call),
    credential: {
      id,
      publicKey: Uint8Array.from(Buffer.from(publicKey, 'base64url')),
      counter,
      transports,
    },
  }).catch(() => ({ verified: false, authenticationInfo: undefined }));
  if (!verified || authenticationInfo === undefined) throw refusal;

  // The new counter must be saved, because the next verification compares with it: with 5 stored,
  // an answer carrying 5 is refused and 6 passes. Authenticators that do not count keep sending 0,
  // which is accepted while 0 is stored.
  world.table(passkeysTable).set(id, {
    ...passkey,
    counter: authenticationInfo.newCounter,
    syncedToCloud: authenticationInfo.credentialBackedUp,
    lastUsedAt: world.isoNow(),
  });
  // The session starts without counting as a recent password proof, so removing a passkey, for
  // example, still asks for one.
  startSession(call, user, false);
  const { username, display_name, avatar_url, platform_role } = toServerUser(user);
  return answer(call, {
    user: { id: user.id, username, display_name, avatar_url, platform_role },
    passkeyLabel: passkey.label,
  });
}

export function addPasskeysArea(api: Api): void {
  // Listing needs only a signed-in user, whereas adding and removing ask for a recent proof.
  api.get('/api/auth/passkeys', (call) => {
    const passkeys = passkeysOf(call.get('world'), requireUserId(call));
    return answer(call, { passkeys: passkeys.map(toPasskey) });
  });
  api.post('/api/auth/passkeys/register/options', registrationOptions);
  api.post('/api/auth/passkeys/register', addPasskey);
  api.post('/api/auth/passkeys/login/options', signInOptions);
  api.post('/api/auth/passkeys/login', signIn);

  api.delete('/api/auth/passkeys/:id', (call) => {
    const table = call.get('world').table(passkeysTable);
    const { userId } = requireRecentProof(call);
    const passkey = table.get(call.req.param('id'));
    // A passkey that does not exist and one that belongs to someone else get the same 404, so ids
    // of others cannot be probed.
    if (passkey?.userId !== userId) throw new Refusal(404, 'This passkey does not exist.');
    table.delete(passkey.id);
    return call.body(null, 204);
  });
}

// Removes the passkeys along with their account; a row left behind would name a user who is gone,
// and signing in with it would be refused.
whenAccountDeleted((world, userId) => {
  for (const { id } of passkeysOf(world, userId)) world.table(passkeysTable).delete(id);
});
