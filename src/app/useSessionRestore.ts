/*
 * Runs `restoreSession` after mounting, and stops it on unmount or when disabled.
 */
import { useEffect } from 'react';
import { restoreSession } from './sessionRestore';

export function useSessionRestore(enabled = true): void {
  useEffect(() => (enabled ? restoreSession() : undefined), [enabled]);
}
