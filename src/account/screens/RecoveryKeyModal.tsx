import type { ReactNode } from 'react';

/** Mounted for the whole app; until it is built it shows nothing, so that the app can start. */
export function RecoveryKeyModal(): ReactNode {
  return null;
}
