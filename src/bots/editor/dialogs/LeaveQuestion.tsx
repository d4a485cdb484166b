/*
 * Asks before the editor is left with unsaved changes. The leave guard decides when to ask, and
 * closing the question counts as staying.
 */
import { useBotEditor } from '@/bots/editor/state/useBotEditor';
import { translate, useLanguage } from '@/i18n/translate';
import { useLeaveGuard } from '@/page/useLeaveGuard';
import { Button } from '@/ui/controls/Button';
import { Modal } from '@/ui/overlays/Modal';

/** Before an unsaved draft is lost. */
export function LeaveQuestion() {
  useLanguage();
  const editor = useBotEditor();
  // The function itself is passed, not its answer, so the guard can ask for the current state. It
  // goes without its object and so must not depend on `this`.
  const { isAsking, stay, leave } = useLeaveGuard(editor.hasUnsaved);
  return (
    <Modal
      open={isAsking}
      onClose={stay}
      size="sm"
      initialFocus="panel"
      title={translate('Leave without saving?')}
      description={translate('Your changes to this bot are not saved yet.')}
      footer={
        <>
          <Button variant="secondary" onClick={stay}>
            {translate('Keep editing')}
          </Button>
          <Button variant="danger" onClick={leave}>
            {translate('Discard changes')}
          </Button>
        </>
      }
    />
  );
}
