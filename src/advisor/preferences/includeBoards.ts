/*
 * Keeps one yes or no for each account in localStorage, and hands it to React as a value with a
 * setter. The answer is yes until "false" is stored.
 */
import { useEffect, useState } from 'react';
import { safeStorage } from '@/lib/storage';

const keyOf = (userId: number) => `osmire.advisor.boards.${userId}`;

function read(userId: number): boolean {
  try {
    return localStorage.getItem(keyOf(userId)) !== 'false';
  } catch {
    // A "no" may stand there.
    return false;
  }
}

/** Whether the advisor may read the boards, on this device. */
export function useIncludeBoards(userId: number) {
  const [isIncluded, setIncluded] = useState(() => read(userId));
  useEffect(() => {
    const follow = ({ key }: StorageEvent) => {
      // Browsers send this event to other tabs only, which is why `include` sets its own state as
      // well.
      if (key === keyOf(userId)) setIncluded(read(userId));
    };
    window.addEventListener('storage', follow);
    return () => window.removeEventListener('storage', follow);
  }, [userId]);
  function include(next: boolean) {
    safeStorage.set(keyOf(userId), String(next));
    setIncluded(next);
  }
  return [isIncluded, include] as const;
}
