/*
 * Asks before the local draft is replaced by the saved one, and offers a way to keep a copy first.
 * Exporting leaves the dialog open, so the reload can follow it; closing changes nothing in the
 * draft. Both buttons are disabled while the editor is busy.
 */
import { useBotEditor, useEditorBusy, useEditorState } from '@/bots/editor/state/useBotEditor';
import { exportWorkflow } from '@/bots/editor/workflowFiles';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { DownloadIcon } from '@/ui/icons';
import { EditorModal } from './EditorModal';

/** Before a draft gives way to the one of another device. */
export function ReloadDialog() {
  useLanguage();
  const editor = useBotEditor();
  const open = useEditorState(({ dialog }) => dialog === 'reload');
  const isBusy = useEditorBusy();
  return (
    <EditorModal
      open={open}
      onClose={editor.close}
      initialFocus="panel"
      title={translate('Reload latest draft')}
      description={translate('Your unsaved changes will be replaced with the latest saved draft.')}
      footer={
        <>
          <Button
            variant="secondary"
            leftIcon={<DownloadIcon />}
            disabled={isBusy}
            onClick={() => {
              // Read on the click and not during render, so that the file holds the draft as it is
              // now. It has to happen before the reload, which replaces these changes.
              const { bot, draft } = editor.store.getState();
              exportWorkflow(bot.handle, draft.definition);
            }}
          >
            {translate('Export workflow')}
          </Button>
          <Button variant="danger" disabled={isBusy} onClick={() => void editor.reload()}>
            {translate('Reload draft')}
          </Button>
        </>
      }
    >
      <p>{translate('You can export your workflow before reloading.')}</p>
    </EditorModal>
  );
}
