import './editorDialogs.css';
import { useEditorState } from '@/bots/editor/state/useBotEditor';
import { FormError } from '@/ui/forms/FormError';
import type { DialogProps } from '@/ui/overlays/Dialog';
import { Modal } from '@/ui/overlays/Modal';

/** A dialog of the editor. It covers the line that tells what went wrong, so that it tells it as well. */
export function EditorModal({ children, ...dialog }: DialogProps) {
  const error = useEditorState((state) => state.error);
  return (
    <Modal {...dialog}>
      <div className="bot-dialog">
        {children}
        <FormError error={error} />
      </div>
    </Modal>
  );
}
