/*
 * Throws on rendering, so the children it takes are not shown.
 */
import type { ReactNode } from 'react';

export function AuthLayout(_props: { children: ReactNode }): ReactNode {
  throw new Error('not built yet');
}
