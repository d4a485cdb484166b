import './assistant.css';
import { NotepadHost } from '@/conversation/notepad/NotepadView';
import { useActiveMessages } from '@/messaging/dialogs/dialogHooks';
import { RemindersView } from '@/tools/reminders/RemindersView';
import type { AssistantTab } from './assistantTabs';
import { useSavedEntries } from './savedEntries';

interface AssistantTabPanelProps {
  tab: AssistantTab;
  savedDialogId: number;
}

/** What stands in the place of the messages while another tab of the assistant is open. */
export function AssistantTabPanel({ tab, savedDialogId }: AssistantTabPanelProps) {
  if (tab === 'reminders') return <RemindersView />;
  return tab === 'all' ? null : <SavedEntriesPanel savedDialogId={savedDialogId} />;
}

function SavedEntriesPanel({ savedDialogId }: Pick<AssistantTabPanelProps, 'savedDialogId'>) {
  // Whoever comes here first has no messages yet.
  useActiveMessages(savedDialogId);
  const entries = useSavedEntries(savedDialogId);
  return (
    <div className="assistant-workspace">
      <NotepadHost
        dialogId={savedDialogId}
        entries={entries.filter(({ target }) => target === 'notes')}
      />
    </div>
  );
}
