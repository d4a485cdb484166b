import { type ReactNode, useState } from 'react';
import { ChevronEndIcon } from '@/ui/icons';

interface CardFoldProps {
  title: string;
  /** Beside the title. */
  count?: string;
  /** Keeps the content on the page while it is folded. */
  holdsWords?: boolean;
  children: ReactNode;
}

/** On a board with 1,000 cards the content can be long: it is drawn when it is wanted. */
export function CardFold({ title, count, holdsWords = false, children }: CardFoldProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <details className="card-fold" onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>
        <ChevronEndIcon size={17} />
        {title}
        {count && <small>{count}</small>}
      </summary>
      {(isOpen || holdsWords) && children}
    </details>
  );
}
