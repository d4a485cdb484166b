/*
 * Finds the mention being written at the caret, reads the group's members while there is one, and
 * offers those that fit. The range found in the field's shown state drives everything: null closes
 * the list and stops the reading. Keys reach `takeKey`, which moves the highlight or hands a
 * member to `pick`, and `pick` writes the completed text back through the field.
 */
import { useQuery } from '@tanstack/react-query';
import { type KeyboardEvent, useId, useState } from 'react';
import { readFailure } from '@/api/readFailure';
import type { GroupMember } from '@/contract/groups';
import { membersOf } from '@/messaging/api/groups';
import { rosterQuery } from '@/messaging/api/queries';
import { knownContactNames } from '@/messaging/dialogs/contactNames';
import { useBackHandler } from '@/page/useBackHandler';
import { currentUserId } from '@/session/authStore';
import { filterMentionCandidates, findMentionQuery, insertMention } from './mentions';
import { type MessageField, useFieldState } from './useMessageField';

/**
 * Milliseconds: a list opened again within half a minute uses the members already read.
 */
const FRESH_FOR = 30_000;
const BACK_PRIORITY = 90;

export interface Mentions {
  id: string;
  isOpen: boolean;
  state: 'loading' | 'failed' | 'ready';
  candidates: readonly GroupMember[];
  active: number;
  pick: (member: GroupMember) => void;
  /** True when the key was for the list. */
  takeKey: (event: KeyboardEvent) => boolean;
  /** After the text or the caret has changed. */
  reopen: () => void;
  /** Nobody writes a name while the focus is elsewhere. */
  setFocused: (isFocused: boolean) => void;
}

/** Completes the mention at the caret from the members of a group. */
export function useMentions(dialogId: number, field: MessageField, isPossible: boolean): Mentions {
  const id = useId();
  const [isFocused, setFocused] = useState(false);
  const [isDismissed, setDismissed] = useState(false);
  const [index, setIndex] = useState(0);
  const range = useFieldState(field, ({ text, selection }) =>
    isPossible && isFocused && !isDismissed
      ? findMentionQuery(text, selection.start, selection.end)
      : null,
  );
  const isOpen = range !== null;
  const reading = useQuery({
    ...rosterQuery(dialogId),
    enabled: isOpen,
    staleTime: FRESH_FOR,
    retry: false,
  });
  const { data, isFetching } = reading;
  // Stays undefined until a first answer arrives, which tells a group still loading from one where
  // nobody fits.
  const members = data && membersOf(data);
  const candidates = range
    ? filterMentionCandidates(members ?? [], range.query, currentUserId() ?? 0, knownContactNames())
    : [];
  // The list can shrink under a stored index, so it is clamped: index 4 with two candidates gives
  // 1, and an empty list gives 0.
  const active = Math.min(index, Math.max(0, candidates.length - 1));
  useBackHandler(isOpen, () => setDismissed(true), BACK_PRIORITY);

  function pick({ username }: GroupMember) {
    if (range === null) return;
    const { value, caret } = insertMention(field.now().text, range, username);
    // A refused write, as when the text would grow too long, leaves the list open.
    if (field.write(value, { start: caret, end: caret })) setDismissed(true);
  }

  function takeKey(event: KeyboardEvent): boolean {
    const chosen = candidates[active];
    const { key, shiftKey } = event;
    const isChoice = (key === 'Enter' || key === 'Tab') && !shiftKey;
    // While the members are on their way, a half name would be sent.
    const isEarly = isChoice && isFetching && members === undefined;
    if (isEarly) event.preventDefault();
    // With nobody to choose, the key stays with the field, except an Enter or Tab held back above.
    if (chosen === undefined) return isEarly;
    // Both ways wrap around. With three candidates, down from 2 gives 3 % 3 = 0, and up from 0
    // gives 3 - 1 = 2.
    if (key === 'ArrowDown') setIndex((active + 1) % candidates.length);
    else if (key === 'ArrowUp') setIndex((active || candidates.length) - 1);
    else if (isChoice) pick(chosen);
    else return false;
    event.preventDefault();
    return true;
  }

  return {
    id,
    isOpen,
    state: members ? 'ready' : readFailure(reading) ? 'failed' : 'loading',
    candidates,
    active,
    pick,
    takeKey,
    reopen: () => {
      setDismissed(false);
      setIndex(0);
    },
    setFocused,
  };
}
