import type { ReactNode } from 'react';
import { Fold } from '@/ui/controls/Fold';
import { EncryptedIcon } from '@/ui/icons';

interface PrivacyNoteProps {
  title: string;
  children: ReactNode;
}

/** Who can read what a form asks for. Folded, it is a single line. */
export function PrivacyNote({ title, children }: PrivacyNoteProps) {
  return (
    <Fold
      className="together-privacy"
      title={
        <>
          <span>{title}</span>
          <EncryptedIcon size={16} className="text-success" />
        </>
      }
    >
      <p>{children}</p>
    </Fold>
  );
}
