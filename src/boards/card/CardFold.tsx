import { type ReactNode, useState } from 'react';
import { Fold } from '@/ui/controls/Fold';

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
    <Fold
      title={
        <>
          {title}
          {count && <small>{count}</small>}
        </>
      }
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
    >
      {(isOpen || holdsWords) && children}
    </Fold>
  );
}
