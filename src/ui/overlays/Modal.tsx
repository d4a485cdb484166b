import { useContext } from 'react';
import type { LosesWork } from '@/page/unsavedWork';
import { Dialog, DialogContext, type DialogProps } from './Dialog';
import { LeaveQuestion } from './LeaveQuestion';
import { useTypedWords } from './useTypedWords';

function TypedWords({ areLost }: { areLost: LosesWork }) {
  const parts = useContext(DialogContext)?.unsaved;
  // Where a part of the dialog has a question of its own, it knows better.
  return <LeaveQuestion hasUnsaved={(way) => parts?.size === 1 && areLost(way)} />;
}

interface ModalProps extends DialogProps {
  /** What somebody writes in it stands elsewhere as well. */
  keepsWords?: boolean;
}

/** The app's one dialog. What somebody writes in it is not lost without a question. */
export function Modal({ children, keepsWords, ...dialog }: ModalProps) {
  const { hasTyped, areLost, ...listeners } = useTypedWords();
  return (
    <Dialog {...dialog} {...listeners}>
      {children}
      {hasTyped && !keepsWords && <TypedWords areLost={areLost} />}
    </Dialog>
  );
}
