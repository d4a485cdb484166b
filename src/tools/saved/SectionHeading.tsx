/*
 * Renders a heading with an optional count in small type after it; a missing count is treated as
 * 0.
 */
import './saved.css';
import type { ReactNode } from 'react';
import { formatNumber } from '@/i18n/translate';

interface SectionHeadingProps {
  children: ReactNode;
  /** Shown from 1 on. */
  count?: number;
}

export function SectionHeading({ children, count = 0 }: SectionHeadingProps) {
  return (
    <h3 className="saved-heading">
      {children}
      {count > 0 && <small>{formatNumber(count)}</small>}
    </h3>
  );
}
