import { useQuery } from '@tanstack/react-query';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { displayNameOf, shownName } from '@/ui/format';
import { dialogsQuery } from './dialogsQuery';

/** Under which name this account has saved somebody, by their id. */
type ContactNames = Readonly<Record<number, string>>;

const readContactNames = (dialogs: readonly DialogSummary[]): ContactNames =>
  Object.fromEntries(
    dialogs.flatMap(({ participant }) => {
      const name = shownName(participant?.contactName);
      return participant && name !== '' ? [[participant.id, name]] : [];
    }),
  );

const nobody: ContactNames = {};

/** The same object until one of them changes. */
export function useContactNames(): ContactNames {
  // Whoever opens a conversation does not wait for the list.
  const { data } = useQuery({ ...dialogsQuery(), enabled: false, select: readContactNames });
  return data ?? nobody;
}

/** By message: a list asks for thousands with each change, and rows are drawn anew for another object. */
const named = new WeakMap<ChatMessage, ChatMessage>();

/** The message as this account may see it, and nobody else: with the chosen name of its sender. */
export function withContactName(message: ChatMessage, names: ContactNames): ChatMessage {
  const { senderId, sender } = message;
  const displayName = names[senderId];
  if (displayName === undefined || displayNameOf(sender) === displayName) return message;
  const known = named.get(message);
  if (known?.sender.displayName === displayName) return known;
  const shown = { ...message, sender: { ...sender, displayName } };
  named.set(message, shown);
  return shown;
}
