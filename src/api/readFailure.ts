import type { UseQueryResult } from '@tanstack/react-query';

/** Why there is no answer. Without a network the next try waits for one, and that may take a day. */
export function readFailure({
  error,
  failureReason,
  isPaused,
}: Pick<UseQueryResult, 'error' | 'failureReason' | 'isPaused'>): Error | null {
  return error ?? (isPaused ? failureReason : null);
}
