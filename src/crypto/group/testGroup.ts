/*
 * Lets one test page play several account holders in turn against a test server and falsify chosen
 * server answers. Loading the module replaces the page's fetch with a wrapper that logs and counts
 * requests. Writing, reading and membership changes first go through actAs, which waits until that
 * count stays at zero, then switches the server and finally the local stores. People must be
 * registered and equipped before they can act.
 */
import { useAuthStore } from '@/account/authStore';
import type { CurrentUser } from '@/account/currentUser';
import { apiDelete, apiPost } from '@/api/client';
import { registerTestAccount } from '@/testing/accounts';
import { type EncryptedAccount, publishIdentity } from '@/testing/encryptedAccounts';
import { controlServer } from '@/testing/world';
import { useE2eeStore } from '../identity/e2eeStore';
import { saveIdentity } from '../identity/keystore';
import { decryptGroupMessage } from './groupDecryption';
import { encryptGroupMessage } from './groupMessages';
import { publishGroupStateAfterChange, type RosterEntry } from './membershipPublishing';
import { clearSenderKeyFetchCooldowns } from './senderKeyReceipt';

export interface Person extends EncryptedAccount {
  /**
   * Adding to a group sends this name, while the signed change carries the user id.
   */
  username: string;
}

/**
 * A parameter of type never lets handlers for differing body types share one map, at the price of
 * a cast where they are called.
 */
type Change = (body: never) => unknown;

/**
 * Taken before the replacement below, or the wrapper would call itself; bound because fetch
 * refuses a foreign receiver.
 */
const send = window.fetch.bind(window);
const lies = new Map<string, Change>();
let requests = 0;
/** Method and path of every request that this page makes. */
export const requestLog: string[] = [];

window.fetch = async (input, init) => {
  requests += 1;
  requestLog.push(`${init?.method ?? 'GET'} ${new URL(String(input), location.href).pathname}`);
  try {
    const response = await send(input, init);
    // Looked up after the answer has come, so a change registered while the request was under way
    // still applies. Only the pathname counts: method and query make no difference.
    const change = lies.size > 0 ? lies.get(new URL(response.url).pathname) : undefined;
    if (change === undefined || !response.ok) return response;
    // The body must be JSON, and the replacement carries status 200 and new headers whatever the
    // original had.
    return Response.json(change((await response.json()) as never));
  } finally {
    requests -= 1;
  }
};

/** From here on the server gives changed answers under this path; without `change`, honest ones again. */
export function serve<Body>(path: string, change?: (body: Body) => unknown): void {
  if (change === undefined) lies.delete(path);
  else lies.set(path, change as Change);
}

/** What people have begun in the background must not go on in the name of the next one. */
async function whenQuiet(): Promise<void> {
  // Needs three idle looks in a row, about 12 ms at least, so that a request sent in reply to an
  // earlier answer is noticed. Any running request sets the count back: idle, busy, idle, idle,
  // idle takes five waits.
  for (let quiet = 0; quiet < 3; quiet = requests === 0 ? quiet + 1 : 0) {
    await new Promise((resolve) => setTimeout(resolve, 4));
  }
}

let actingId = 0;

/** Hands this page over to somebody's device. */
export async function actAs({ userId, identity, ...keys }: EncryptedAccount): Promise<void> {
  if (userId === actingId) return;
  await whenQuiet();
  actingId = userId;
  await controlServer({ actAs: userId });
  // Only the id is filled in; code under test that reads other user fields finds undefined.
  useAuthStore.setState({ status: 'authenticated', user: { id: userId } as CurrentUser });
  useE2eeStore
    .getState()
    .setUnlocked(
      identity.privateKey,
      identity.publicKeyB64,
      1,
      keys.pqPublicKeyB64,
      keys.pqSecretKeyB64,
    );
}

/** Gives the signed-in account keys, and all that signing a membership needs. */
export async function equip(userId: number, firstKeyId?: number): Promise<EncryptedAccount> {
  // The account being equipped is the one signed in now. Without this reset, actAs for the person
  // remembered here would return early and leave the wrong account in place.
  actingId = 0;
  const account = await publishIdentity(userId, firstKeyId);
  const { privateKey, publicKeyB64 } = account.identity;
  // Exporting the private key as JWK works only if it was created extractable.
  await saveIdentity({
    userId,
    privateKey,
    privateJwk: await crypto.subtle.exportKey('jwk', privateKey),
    publicKeyB64,
    keyVersion: 1,
    createdAt: new Date().toISOString(),
    signingJwk: account.signingJwk,
    signingPublicKeyB64: account.signingKeyB64,
  });
  return account;
}

export async function registerPerson(): Promise<Person> {
  const { id, username } = await registerTestAccount();
  return { username, ...(await equip(id)) };
}

export async function write(by: EncryptedAccount, dialogId: number, text: string): Promise<string> {
  await actAs(by);
  return (await encryptGroupMessage(by.identity, by.userId, dialogId, text)).wire;
}

export async function read(
  by: EncryptedAccount,
  dialogId: number,
  from: EncryptedAccount,
  wire: string,
  message?: { id: number; revision?: number },
): Promise<string> {
  await actAs(by);
  // Lets this read fetch a sender key again even right after an earlier attempt by the same
  // reader.
  clearSenderKeyFetchCooldowns(by.userId, dialogId);
  const { identity, userId } = by;
  const opened = await decryptGroupMessage(
    identity,
    userId,
    dialogId,
    from.userId,
    wire,
    message?.id,
    message?.revision,
  );
  return opened.plaintext;
}

const membersPath = (dialogId: number) => `/api/chat/groups/${dialogId}/members`;

/** As the member list does it: the change is signed before the server adds. */
export async function addMember(
  admin: EncryptedAccount,
  dialogId: number,
  roster: RosterEntry[],
  member: Person,
) {
  await actAs(admin);
  const change = { kind: 'add', memberId: member.userId } as const;
  // Awaited before the request, so a failed publication leaves the server's member list untouched.
  const result = await publishGroupStateAfterChange(admin.userId, dialogId, roster, change);
  await apiPost(membersPath(dialogId), { username: member.username });
  return result;
}

/** As the member list does it: the change is signed after the server has removed. */
export async function removeMember(
  admin: EncryptedAccount,
  dialogId: number,
  roster: RosterEntry[],
  member: Person,
) {
  await actAs(admin);
  await apiDelete(`${membersPath(dialogId)}/${member.userId}`);
  const change = { kind: 'remove', memberId: member.userId } as const;
  return publishGroupStateAfterChange(admin.userId, dialogId, roster, change);
}

export async function leave(member: Person, dialogId: number): Promise<void> {
  await actAs(member);
  // The member removes themselves and signs nothing; a new group state needs a separate
  // publication.
  await apiDelete(`${membersPath(dialogId)}/${member.userId}`);
}
