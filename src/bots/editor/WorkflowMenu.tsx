/*
 * Offers the workflow for export and import as a file, and the chat with an enabled bot when the
 * screen is narrow. Both directions work on the editor's draft, not on what the server has stored.
 */
import { useNavigate } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import { botPath } from '@/messaging/bots/botInbox';
import { IconButton } from '@/ui/controls/IconButton';
import { ChatIcon, DownloadIcon, MoreIcon, UploadIcon } from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { useNarrowScreen } from './canvas/useNarrowScreen';
import { useBotEditor, useEditorState } from './state/useBotEditor';
import { chooseWorkflow, exportWorkflow, readWorkflow } from './workflowFiles';

/** The workflow as a file. On a phone, what has no room elsewhere stands here, too. */
export function WorkflowMenu() {
  useLanguage();
  const navigate = useNavigate();
  const isNarrow = useNarrowScreen();
  const editor = useBotEditor();
  const { handle, role, enabled } = useEditorState(({ bot }) => bot);
  async function importFile() {
    const file = await chooseWorkflow();
    // Without a file nothing happens. Reading is done inside `editor.run`, so a file that cannot
    // be read fails there, before `change` is reached, and the draft stays as it was.
    if (file !== null) await editor.run(async () => editor.change(await readWorkflow(file)));
  }
  return (
    <DropdownMenu
      trigger={({ ref, toggle, triggerProps }) => (
        <IconButton
          {...triggerProps}
          ref={ref}
          size="lg"
          label={translate('Workflow options')}
          onClick={toggle}
        >
          <MoreIcon />
        </IconButton>
      )}
      items={[
        {
          label: translate('Export workflow'),
          icon: <DownloadIcon />,
          // Takes the draft at the moment of choosing, unsaved changes included. Viewers may
          // export as well.
          onSelect: () => exportWorkflow(handle, editor.store.getState().draft.definition),
        },
        {
          label: translate('Import workflow'),
          icon: <UploadIcon />,
          disabled: role === 'viewer',
          // Replaces the whole workflow in the draft; storing it still takes a save.
          onSelect: () => void importFile(),
        },
        ...(isNarrow && enabled
          ? [
              {
                label: translate('Chat with bot'),
                icon: <ChatIcon />,
                onSelect: () => void navigate(botPath(handle)),
              },
            ]
          : []),
      ]}
    />
  );
}
