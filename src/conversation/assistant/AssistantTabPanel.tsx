import './assistant.css';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { NotepadHost } from '@/conversation/notepad/NotepadView';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { useActiveMessages } from '@/messaging/dialogs/dialogHooks';
import { AssistantCalendar } from '@/tools/calendar/AssistantCalendar';
import { RemindersView } from '@/tools/reminders/RemindersView';
import type { SavedEntry } from '@/tools/saved/savedEntry';
import { Badge } from '@/ui/controls/Badge';
import type { AssistantTab } from './assistantTabs';
import { useSavedEntries } from './savedEntries';

interface AssistantTabPanelProps {
  tab: AssistantTab;
  savedDialogId: number;
}

/** What stands in the place of the messages while another tab of the assistant is open. */
export function AssistantTabPanel({ tab, savedDialogId }: AssistantTabPanelProps) {
  if (tab === 'reminders') return <RemindersView />;
  if (tab === 'all') return null;
  return <SavedEntriesPanel key={tab} tab={tab} savedDialogId={savedDialogId} />;
}

interface SavedEntriesPanelProps extends AssistantTabPanelProps {
  tab: 'calendar' | 'notes';
}

function SavedEntriesPanel({ tab, savedDialogId }: SavedEntriesPanelProps) {
  // Whoever comes here first has no messages yet.
  useActiveMessages(savedDialogId);
  const entries = useSavedEntries(savedDialogId).filter(({ target }) => target === tab);
  return (
    <div className="assistant-workspace">
      {tab === 'notes' ? (
        <NotepadHost dialogId={savedDialogId} entries={entries} />
      ) : (
        <CalendarPage entries={entries} />
      )}
    </div>
  );
}

function CalendarPage({ entries }: { entries: readonly SavedEntry[] }) {
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  return (
    <div className="assistant-page">
      <header>
        <h2 className="screen-title">
          {translate('Your calendar')} <Badge>{formatNumber(entries.length)}</Badge>
        </h2>
        {!isSimple && (
          <p className="text-muted">{translate('The dates that matter, all in one place.')}</p>
        )}
      </header>
      <AssistantCalendar entries={entries} />
    </div>
  );
}
