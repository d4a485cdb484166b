/*
 * Wraps content in a native details element. The browser keeps the open state, `onToggle` fires on
 * closing too, and children are rendered even while it is folded.
 */
import '@/ui/controls/fold.css';
import './training.css';
import type { ReactNode } from 'react';
import { ChevronEndIcon } from '@/ui/icons';

interface FoldProps {
  /** Translated. */
  title: ReactNode;
  children: ReactNode;
  onToggle?: () => void;
}

/** Details that few people need. */
export function Fold({ title, children, onToggle }: FoldProps) {
  return (
    <details className="fold" onToggle={onToggle}>
      <summary>
        <ChevronEndIcon size={17} />
        {title}
      </summary>
      {children}
    </details>
  );
}
