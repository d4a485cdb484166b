import { useState } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { timeOf } from '@/lib/timeOf';
import { rowKey } from './messageBoxes';

/** What was `last` and has come since the list was opened. */
export function useArrival(last: ChatMessage | undefined, isOpen: boolean): ChatMessage | null {
  const [seen, setSeen] = useState({ last, isOpen, arrival: null as ChatMessage | null });
  if (seen.last !== last || seen.isOpen !== isOpen) {
    // An earlier one comes last when the last one is deleted, and a sent one when the server has taken it.
    const isNews =
      seen.isOpen &&
      isOpen &&
      last !== undefined &&
      (seen.last === undefined ||
        (rowKey(last) !== rowKey(seen.last) &&
          timeOf(last.createdAt) >= timeOf(seen.last.createdAt)));
    setSeen({ last, isOpen, arrival: isNews ? last : seen.arrival });
  }
  return seen.arrival;
}

/** How many messages of others have come below what is being read, with those that were `unread` at the opening. */
export function useCountBelow(
  arrival: ChatMessage | null,
  isOwn: boolean,
  follows: boolean,
  unread: number,
) {
  const [below, setBelow] = useState({ arrival, unread: 0, count: 0 });
  const isChanged = below.arrival !== arrival || below.unread !== unread;
  if (isChanged || (follows && below.count > 0)) {
    const isNews = below.arrival !== arrival && !isOwn;
    const count = below.count + Number(isNews) + unread - below.unread;
    setBelow({ arrival, unread, count: follows ? 0 : count });
  }
  return below.count;
}
