import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import type { Contact } from '@/contract/users';
import { contactsQuery } from '@/messaging/api/queries';
import { displayNameOf, shownName } from '@/ui/format';
import { dialogsQuery } from './dialogsQuery';

/** Under which name this account has saved somebody, by their id. */
export type ContactNames = Readonly<Record<number, string>>;

const namesInList = (dialogs: readonly DialogSummary[]): ContactNames =>
  Object.fromEntries(
    dialogs.flatMap(({ participant }) => {
      const name = shownName(participant?.contactName);
      return participant && name !== '' ? [[participant.id, name]] : [];
    }),
  );

const namesOfContacts = (contacts: readonly Contact[]): ContactNames =>
  Object.fromEntries(contacts.map(({ id, alias }) => [id, shownName(alias)]));

/** As they are now. Whoever looks through the members of a large group asks once for all of them. */
export const knownContactNames = (): ContactNames => ({
  ...namesOfContacts(queryClient.getQueryData(queryKeys.contacts) ?? []),
  ...namesInList(queryClient.getQueryData(queryKeys.dialogs) ?? []),
});

const nobody: ContactNames = {};

/**
 * The same object until one of them changes. In a group write people to whom one has no conversation: `areAllWanted` has
 * the server name them too.
 */
export function useContactNames(areAllWanted: boolean): ContactNames {
  // Whoever opens a conversation does not wait for the list.
  const { data: listed } = useQuery({ ...dialogsQuery(), enabled: false, select: namesInList });
  const { data: saved } = useQuery({
    ...contactsQuery(),
    enabled: areAllWanted,
    select: namesOfContacts,
  });
  return useMemo(() => {
    const names = { ...saved, ...listed };
    return Object.keys(names).length > 0 ? names : nobody;
  }, [saved, listed]);
}

/** By message: a list asks for thousands with each change, and rows are drawn anew for another object. */
const named = new WeakMap<ChatMessage, ChatMessage>();

/** The message as this account may see it, and nobody else: with the chosen name of its sender. */
export function withContactName(message: ChatMessage, names: ContactNames): ChatMessage {
  const { senderId, sender } = message;
  const displayName = names[senderId];
  if (!displayName || displayNameOf(sender) === displayName) return message;
  const known = named.get(message);
  if (known?.sender.displayName === displayName) return known;
  const shown = { ...message, sender: { ...sender, displayName } };
  named.set(message, shown);
  return shown;
}
