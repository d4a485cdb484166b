/*
 * Throws on rendering, without ever calling the `onBack` it takes.
 */
import type { ReactNode } from 'react';

export function RecoverAccountFlow(_props: { onBack: () => void }): ReactNode {
  throw new Error('not built yet');
}
