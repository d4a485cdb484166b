/*
 * Builds a collapsible section on the native `details` element, which keeps the open state itself.
 * The children are rendered even while it is closed, and `onToggle` tells the caller about
 * changes.
 */
import './fold.css';
import type { ReactNode, ToggleEventHandler } from 'react';
import { classNames } from '@/ui/classNames';
import { ChevronEndIcon } from '@/ui/icons';

interface FoldProps {
  /** Translated. */
  title: ReactNode;
  children: ReactNode;
  className?: string;
  onToggle?: ToggleEventHandler<HTMLDetailsElement>;
}

/** Details that few people need. */
export function Fold({ title, children, className, onToggle }: FoldProps) {
  return (
    <details className={classNames('fold', className)} onToggle={onToggle}>
      <summary>
        <ChevronEndIcon size={17} />
        {title}
      </summary>
      {children}
    </details>
  );
}
