import type { ReactNode } from 'react';
import { ChevronDownIcon, EncryptedIcon } from '@/ui/icons';

interface PrivacyNoteProps {
  title: string;
  children: ReactNode;
}

/** Who can read what a form asks for. Folded, it is a single line. */
export function PrivacyNote({ title, children }: PrivacyNoteProps) {
  return (
    <details className="together-privacy">
      <summary>
        <EncryptedIcon size={16} />
        <span>{title}</span>
        <ChevronDownIcon size={16} />
      </summary>
      <p>{children}</p>
    </details>
  );
}
