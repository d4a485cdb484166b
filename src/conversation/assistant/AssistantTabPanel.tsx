/*
 * Chooses what fills the assistant's area for a tab. Reminders have their own view, calendar and
 * notes share a panel fed from the saved messages, and the other tabs are looked up among the
 * workspaces. The panel loads the messages of the saved dialog itself, then passes on just the
 * entries meant for its tab.
 */
import './assistant.css';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { NotepadHost } from '@/conversation/notepad/NotepadView';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { useActiveMessages } from '@/messaging/sync/useActiveMessages';
import { AssistantCalendar } from '@/tools/calendar/AssistantCalendar';
import { RemindersView } from '@/tools/reminders/RemindersView';
import type { SavedEntry } from '@/tools/saved/savedEntry';
import { Badge } from '@/ui/controls/Badge';
import { RouteFallback } from '@/ui/controls/RouteFallback';
import type { AssistantTab } from './assistantTabs';
import { useSavedEntries } from './savedEntries';
import { workspaceOf } from './workspaces';

interface AssistantTabPanelProps {
  tab: AssistantTab;
  savedDialogId: number;
  /** What the message field handed to the advisor. */
  advisorPrompt: string;
}

/** What stands in the place of the messages while another tab of the assistant is open. */
export function AssistantTabPanel({ tab, savedDialogId, advisorPrompt }: AssistantTabPanelProps) {
  if (tab === 'reminders') return <RemindersView />;
  if (tab === 'calendar' || tab === 'notes') {
    // The key makes calendar and notes separate instances, so switching between them mounts the
    // panel anew instead of carrying state across.
    return <SavedEntriesPanel key={tab} tab={tab} savedDialogId={savedDialogId} />;
  }
  const workspace = workspaceOf(tab);
  // A tab without a workspace leaves the place empty.
  if (workspace === undefined) return null;
  // The opening text labels the placeholder shown in the meantime. Only the advisor receives the
  // prompt; the other workspaces get an empty one.
  const { View, opening } = workspace;
  return (
    <View
      dialogId={savedDialogId}
      initialPrompt={tab === 'advisor' ? advisorPrompt : ''}
      meanwhile={<RouteFallback label={translate(opening)} />}
    />
  );
}

interface SavedEntriesPanelProps {
  tab: 'calendar' | 'notes';
  savedDialogId: number;
}

/**
 * Works for both tabs because their names are also the targets by which entries are sorted.
 */
function SavedEntriesPanel({ tab, savedDialogId }: SavedEntriesPanelProps) {
  // Whoever comes here first has no messages yet.
  useActiveMessages(savedDialogId);
  // An entry with another target is dropped here, so the calendar's badge counts calendar entries
  // only.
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
  // Called for its subscription alone: a change of language renders the heading and the count
  // again.
  useLanguage();
  // Easy mode leaves out the explaining line and keeps the rest.
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  return (
    <div className="assistant-page">
      <header>
        <h2 className="screen-title">
          {translate('Your calendar')}{' '}
          {entries.length > 0 && <Badge>{formatNumber(entries.length)}</Badge>}
        </h2>
        {!isSimple && (
          <p className="text-muted">{translate('The dates that matter, all in one place.')}</p>
        )}
      </header>
      <AssistantCalendar entries={entries} />
    </div>
  );
}
