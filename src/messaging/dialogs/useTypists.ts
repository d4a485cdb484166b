import { useShallow } from 'zustand/react/shallow';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { dialogEntry } from '@/messaging/store/messageStore';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { useAuthStore } from '@/session/authStore';
import { nameOfPerson } from './nameOfPerson';

/** Who is typing in a conversation beside oneself, by the names that stand there. */
export function useTypists(dialogId: number): string[] {
  const me = useAuthStore(({ user }) => user?.id);
  // Each key that they press makes a new mark.
  const ids = usePresenceStore(
    useShallow(({ typing }) => Object.keys(typing[dialogId] ?? {}).map(Number)),
  );
  const others = ids.filter((id) => id !== me);
  const marks = usePresenceStore.getState().typing[dialogId];
  const { items } = dialogEntry(dialogId);
  return others.map((id) => {
    const written = items.findLast(({ senderId }) => senderId === id);
    const displayName = written && withProvenSender(written).sender.displayName;
    return nameOfPerson(id, { username: marks?.[id]?.username, displayName });
  });
}
