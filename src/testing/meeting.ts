/*
 * Sets up and clears away what a messaging test with two people needs. `meetPeople` comes first
 * and leaves the page connected as the first person; `part` undoes this at the end. In between,
 * the three creators make a conversation on the server and describe it in the form that sending
 * takes.
 */
import { queryClient } from '@/api/queryClient';
import { clearOutbox } from '@/messaging/outbox/outbox';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { createTestChannel, createTestDialog, createTestGroup } from './conversations';
import { connect, disconnect } from './device';
import { actAs, type Person, registerPerson } from './people';
import { controlServer } from './world';

/** What the page has told its person since the last meeting. */
export const notices: string[] = [];

/** Two people with keys, of whom the first one sits at this page. */
export async function meetPeople(): Promise<[Person, Person]> {
  // The entries are awaited in turn, so the two registrations never overlap.
  const people: [Person, Person] = [await registerPerson(), await registerPerson()];
  await actAs(people[0]);
  await connect();
  // Emptied in place, because tests that import `notices` hold this same array.
  notices.length = 0;
  setNoticeDisplay(({ title, description }) => notices.push(`${title}: ${description}`));
  return people;
}

export async function part(): Promise<void> {
  // Runs while the page is still connected and signed in; the server's data goes last.
  await clearOutbox();
  disconnect();
  queryClient.clear();
  await controlServer({ clear: true });
}

type CreateTarget = (me: Person, peer: Person) => Promise<SendTarget>;

/**
 * Only a direct target carries the peer's id and public keys; the other two name just the
 * conversation.
 */
export const createDirect: CreateTarget = async (me, peer) => ({
  dialogId: await createTestDialog(me.userId, peer.userId),
  dialogType: 'direct',
  peerUserId: peer.userId,
  peerPublicKey: peer.identity.publicKeyB64,
  peerPqPublicKey: peer.pqPublicKeyB64,
});

export const createGroup: CreateTarget = async (me, peer) => ({
  dialogId: await createTestGroup([me.userId, peer.userId]),
  dialogType: 'group',
});

export const createChannel: CreateTarget = async (me, peer) => ({
  dialogId: await createTestChannel([me.userId, peer.userId]),
  dialogType: 'channel',
});
