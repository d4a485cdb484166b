import { useState } from 'react';

/**
 * Counts how often a dialog was opened. As the key of what it holds, it lets each opening begin anew, while the
 * last one leaves the screen with what it showed.
 */
export function useOpening(open: boolean): number {
  const [seen, setSeen] = useState({ open, opening: 0 });
  if (seen.open !== open) setSeen({ open, opening: seen.opening + (open ? 1 : 0) });
  return seen.opening;
}
