/*
 * Opens, renews and ends sessions. Registering checks everything that costs nothing before it uses
 * up the email ticket and creates the user, then signs the new account in. Login and reauth each
 * take two requests, the first for a challenge and the second for the proof; login then opens a
 * session, while reauth marks the current one as proven. Both ways in end at startSession, which
 * replaces the browser's earlier session.
 */
import {
  type Api,
  addressOf,
  answer,
  type Call,
  Refusal,
  readBody,
  requireSession,
  setSessionCookie,
  textField,
} from '../../http.ts';
import { keysOf, saveKeys } from '../../rows/accountKeys.ts';
import {
  createUser,
  findUser,
  findUserByEmail,
  findUserByName,
  refuseBanned,
  requireUser,
  toServerUser,
  type UserRow,
  updateUser,
} from '../../rows/users.ts';
import { endSession, markProven, openSession } from '../../sessions.ts';
import { groupGenerator, groupPrimeHex } from '../../srp.ts';
import { importP256Key } from '../encryption/bytes.ts';
import { redeemEmailTicket } from './emailCodes.ts';
import {
  addPasswordChallenge,
  beginPasswordProof,
  credentialsOf,
  finishPasswordProof,
  inventCredentials,
  newPasswordFields,
  requirePasswordProof,
} from './passwordProof.ts';

/** The session that this browser had before, perhaps of another account, ends. */
export function startSession(call: Call, user: UserRow, withPassword: boolean): void {
  // First, so that a banned account changes nothing: the earlier session and its cookie stay as
  // they were.
  refuseBanned(user);
  const world = call.get('world');
  const earlier = call.get('session');
  if (earlier !== undefined) endSession(world, earlier.id);
  updateUser(world, user.id, { lastIp: addressOf(call) });
  setSessionCookie(call, openSession(world, user.id, withPassword));
}

async function register(call: Call): Promise<Response> {
  const world = call.get('world');
  const body = await readBody(call);
  const username = textField(body, 'username', 100);
  // Without @ in a username, login can tell names from addresses by that character alone.
  if (!/^[A-Za-z0-9_]{3,30}$/.test(username)) {
    throw new Refusal(400, 'Use 3–30 letters, numbers or underscores for your username.');
  }
  const password = newPasswordFields(body, 'salt', 'verifier');
  const publicKey = body.e2eePublicKey === undefined ? null : textField(body, 'e2eePublicKey');
  if (publicKey !== null) importP256Key(publicKey);
  // The username stands in when no display name was sent. One of spaces only is trimmed to '' and
  // falls back to the username further down.
  const displayName = textField({ display_name: username, ...body }, 'display_name', 100).trim();
  if (findUserByName(world, username) !== undefined) {
    throw new Refusal(409, 'That username is taken. Please choose another one.');
  }
  // The version matters only with a consent of exactly true; otherwise null is stored.
  const aiConsentVersion = body.aiConsent === true ? textField(body, 'aiConsentVersion', 40) : null;
  // Last, because it uses the ticket up: a taken name must not cost the person a new code.
  const email = body.email === undefined ? null : redeemEmailTicket(world, 'signup', body);
  // Any mode but 'standard', a missing one included, becomes 'secure'.
  const user = createUser(world, {
    username,
    displayName: displayName || username,
    email,
    encryptionMode: body.encryptionMode === 'standard' ? 'standard' : 'secure',
    aiConsentVersion,
    ...password,
  });
  // Waits for createUser, because the keys are stored under the new id. The first key has version
  // 1.
  if (publicKey !== null) saveKeys(world, { ...keysOf(world, user.id), publicKey, keyVersion: 1 });
  startSession(call, user, true);
  return answer(call, { user: toServerUser(user), sessionIssued: true });
}

export function addSignInArea(api: Api): void {
  api.get('/api/auth/me', (call) => answer(call, { user: toServerUser(requireUser(call)) }));
  // The client must calculate in the same group as the server, or no proof would match.
  api.get('/api/auth/srp-params', (call) => answer(call, { N: groupPrimeHex, g: groupGenerator }));
  api.get('/api/auth/signup-config', (call) => answer(call, { turnstileSiteKey: null }));
  api.post('/api/auth/register', register);

  api.post('/api/auth/login/init', async (call) => {
    const world = call.get('world');
    const body = await readBody(call);
    const identifier = textField(body, 'identifier', 300).trim().replace(/^@/, '');
    const user = identifier.includes('@')
      ? findUserByEmail(world, identifier)
      : findUserByName(world, identifier);
    // An unknown name goes on with invented credentials instead of a refusal, which would tell
    // that nobody has it.
    const credentials =
      user === undefined ? inventCredentials(world, identifier) : credentialsOf(user);
    const { exchangeId, ...challenge } = beginPasswordProof(world, 'login', credentials, body);
    // The client needs the identity for its proof, since the person may have typed an address
    // while the proof is made for the lower-case username.
    return answer(call, {
      srpIdentity: credentials.identity,
      ...challenge,
      loginSessionId: exchangeId,
    });
  });

  api.post('/api/auth/login/verify', async (call) => {
    const world = call.get('world');
    const body = await readBody(call);
    // No user id is passed, because nobody is signed in yet; the account comes from the exchange.
    const proof = finishPasswordProof(world, 'login', body, body.loginSessionId);
    const user = proof === null ? undefined : findUser(world, proof.userId);
    // Wrong, late and unknown all get one message, so the answer does not tell them apart.
    if (proof === null || user === undefined) {
      throw new Refusal(401, 'That email address, username or password is not right.');
    }
    // A banned account is refused here, after the password was proved, so a stranger does not
    // learn of the ban.
    startSession(call, user, true);
    return answer(call, { M2: proof.M2, user: toServerUser(user) });
  });

  api.post('/api/auth/logout', (call) => {
    const session = call.get('session');
    // Signing out without a session also succeeds and clears the cookie.
    if (session !== undefined) endSession(call.get('world'), session.id);
    setSessionCookie(call, null);
    return call.body(null, 204);
  });

  // The last argument must be the field that the verify route below reads.
  addPasswordChallenge(api, '/api/auth/reauth/init', 'reauth', 'reauthSessionId');
  api.post('/api/auth/reauth/verify', async (call) => {
    const world = call.get('world');
    const { id, userId } = requireSession(call);
    const body = await readBody(call);
    // The session's own user is passed, so an exchange begun for another account is refused.
    const M2 = requirePasswordProof(world, 'reauth', body, body.reauthSessionId, userId);
    // Marks this session alone; others of the same user still need their own proof.
    markProven(world, id);
    return answer(call, { M2 });
  });

  api.get('/api/auth/google/config', (call) =>
    answer(call, { enabled: false, mode: null, clientId: null }),
  );
  api.get('/api/auth/google/link', (call) => {
    requireUser(call);
    return answer(call, { enabled: false, linked: false, email: null, linkedAt: null });
  });
}
