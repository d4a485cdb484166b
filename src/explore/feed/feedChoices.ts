/*
 * Keeps the order and the time window of one reader in React state and in the storage of the
 * device, under keys that end in the user id.
 */
import { useState } from 'react';
import { safeStorage } from '@/lib/storage';
import { type PostOrder, postOrders, type TimeWindow, timeWindows } from './postList';

function useStoredChoice<Choice extends string>(
  key: string,
  choices: readonly [Choice, ...Choice[]],
): [Choice, (choice: Choice) => void] {
  // Storage is read once, on mount. A stored string that is not among the choices gives way to the
  // first of them.
  const [choice, setChoice] = useState(() => {
    const stored = safeStorage.get(key);
    return choices.find((one) => one === stored) ?? choices[0];
  });
  return [
    choice,
    (next) => {
      setChoice(next);
      safeStorage.set(key, next);
    },
  ];
}

/** How somebody likes their stories, on this device. */
export function useFeedChoices(userId: number) {
  const [order, setOrder] = useStoredChoice<PostOrder>(`osmire.explore.sort.${userId}`, postOrders);
  const [window, setWindow] = useStoredChoice<TimeWindow>(
    `osmire.explore.time.${userId}`,
    timeWindows,
  );
  return { order, setOrder, window, setWindow };
}
