import './training.css';
import type { ReactNode } from 'react';
import { ChevronEndIcon } from '@/ui/icons';

interface FoldProps {
  /** Translated. */
  title: ReactNode;
  children: ReactNode;
}

/** Details that few people need. */
export function Fold({ title, children }: FoldProps) {
  return (
    <details className="train-fold">
      <summary>
        <ChevronEndIcon size={17} />
        {title}
      </summary>
      {children}
    </details>
  );
}
