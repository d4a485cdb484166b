import './editorDialogs.css';
import { useEditorState } from '@/bots/editor/state/useBotEditor';
import type { DialogProps } from '@/ui/overlays/Dialog';
import { Modal } from '@/ui/overlays/Modal';

/** A dialog of the editor. It covers the line that tells what went wrong, so that it tells it as well. */
export function EditorModal({ children, ...dialog }: DialogProps) {
  const error = useEditorState((state) => state.error);
  return (
    <Modal {...dialog}>
      <div className="bot-dialog">
        {children}
        {error && (
          <p role="alert" className="text-danger">
            {error}
          </p>
        )}
      </div>
    </Modal>
  );
}
