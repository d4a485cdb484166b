import { useEffect } from 'react';
import { create } from 'zustand';

/**
 * How many things hold the rows in their places: a pressed button, an open menu. A message that arrives meanwhile
 * would push another conversation under the finger.
 */
const useHolds = create(() => ({ count: 0 }));

/** Until the returned function is called. */
export function holdRows(): () => void {
  useHolds.setState(({ count }) => ({ count: count + 1 }));
  let isHeld = true;
  return () => {
    if (!isHeld) return;
    isHeld = false;
    useHolds.setState(({ count }) => ({ count: count - 1 }));
  };
}

export function useHoldRows(isHolding: boolean): void {
  useEffect(() => (isHolding ? holdRows() : undefined), [isHolding]);
}

export const useAreRowsHeld = () => useHolds(({ count }) => count > 0);
