import { useShallow } from 'zustand/react/shallow';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { dialogEntry } from '@/messaging/store/messageStore';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { useAuthStore } from '@/session/authStore';
import { nameOfPerson } from './nameOfPerson';

/**
 * As their latest message names them. Stands apart, and makes no function that knows the messages: what is made in
 * `useTypists` is kept by a store for as long as a row is there, with all that its neighbours know.
 */
function writtenName(dialogId: number, userId: number): string | undefined {
  const { items } = dialogEntry(dialogId);
  for (let place = items.length - 1; place >= 0; place -= 1) {
    const message = items[place];
    if (message?.senderId === userId) return withProvenSender(message).sender.displayName;
  }
  return undefined;
}

/** Who is typing in a conversation beside oneself, by the names that stand there. */
export function useTypists(dialogId: number): string[] {
  const me = useAuthStore(({ user }) => user?.id);
  // Each key that they press makes a new mark.
  const ids = usePresenceStore(
    useShallow(({ typing }) => Object.keys(typing[dialogId] ?? {}).map(Number)),
  );
  const others = ids.filter((id) => id !== me);
  const marks = usePresenceStore.getState().typing[dialogId];
  return others.map((id) =>
    nameOfPerson(id, {
      username: marks?.[id]?.username,
      displayName: writtenName(dialogId, id),
    }),
  );
}
