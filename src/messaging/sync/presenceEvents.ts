import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { SocketHandlers } from '@/api/socket';
import type { TypingChange } from '@/contract/events';
import type { Presence } from '@/contract/users';
import { getPresences } from '@/messaging/api/people';
import { usePresenceStore } from '@/messaging/store/presenceStore';

let latestLoad = 0;
/** Whose presence has changed since the latest load began: its answer may be from before that. */
const changedSince = new Set<number>();

/** Who is online. What cannot be read now comes with the next connection. */
export async function loadPresence(): Promise<void> {
  latestLoad += 1;
  const load = latestLoad;
  changedSince.clear();
  const presences = await getPresences().catch(() => []);
  if (load !== latestLoad) return;
  const { setPresence } = usePresenceStore.getState();
  for (const { userId, isOnline, lastSeenAt } of presences) {
    if (!changedSince.has(userId)) setPresence(userId, isOnline, lastSeenAt);
  }
}

/** The server tells of changes alone, so it is asked when a conversation with somebody new appears. */
export function followNewPeople(signal: AbortSignal): void {
  let known: Set<number> | undefined;
  const look = () => {
    const dialogs = queryClient.getQueryData(queryKeys.dialogs);
    if (dialogs === undefined) return;
    const people = dialogs.flatMap(({ participant }) => participant?.id ?? []);
    // Those of the first list come with the connection.
    if (people.some((id) => known?.has(id) === false)) void loadPresence();
    known = new Set(people);
  };
  look();
  const stop = queryClient.getQueryCache().subscribe(({ type, query }) => {
    if (type === 'updated' && query.queryKey[0] === queryKeys.dialogs[0]) look();
  });
  signal.addEventListener('abort', stop);
}

function handleUserTyping({ dialogId, userId, username, isTyping }: TypingChange): void {
  usePresenceStore.getState().setTyping(dialogId, userId, username, isTyping);
}

function handlePresenceUpdate({ userId, isOnline, lastSeenAt }: Presence): void {
  changedSince.add(userId);
  usePresenceStore.getState().setPresence(userId, isOnline, lastSeenAt ?? null);
}

export const presenceEvents = {
  presence_update: handlePresenceUpdate,
  user_typing: handleUserTyping,
} satisfies SocketHandlers;
