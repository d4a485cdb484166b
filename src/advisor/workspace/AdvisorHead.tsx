/*
 * Draws the bar above the advisor: the tabs for chat and map, a button that names the context in
 * use, and the actions for chats and preferences. It holds no state of its own. What is shown
 * comes in through props, and each press goes back to AdvisorWorkspace through a callback.
 */
import type { ContextSource } from '@/advisor/memory/sources/advisorScope';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import { ChevronDownIcon, ComposeIcon, HistoryIcon, LayersIcon, SlidersIcon } from '@/ui/icons';

export type AdvisorView = 'chat' | 'map';

interface AdvisorHeadProps {
  view: AdvisorView;
  onView: (view: AdvisorView) => void;
  /** The element that shows the view. */
  viewId: string;
  /** How many things the map holds; missing while there is none. */
  memories: number | undefined;
  /**
   * The source in force, which may be narrower than the one that was chosen.
   */
  sourceId: ContextSource;
  includeBoards: boolean;
  areOptionsOpen: boolean;
  onToggleOptions: () => void;
  onOpenHistory: () => void;
  onNewChat: () => void;
  onOpenPreferences: () => void;
}

/**
 * The last line catches whatever is not named above it, so a further ContextSource would be
 * labelled "Selected conversation" without a type error.
 */
function sourceName(sourceId: ContextSource): string {
  if (sourceId === 'saved_only') return translate('Saved Messages');
  if (sourceId === 'all') return translate('All conversations');
  if (sourceId === 'groups') return translate('Group conversations');
  return translate('Selected conversation');
}

export function AdvisorHead(props: AdvisorHeadProps) {
  const { view, onView, viewId, memories, sourceId, includeBoards } = props;
  useLanguage();
  // The ids are typed as views so that onSelect can hand them on without a cast. A count of 0 is
  // still passed along; only undefined leaves the count out.
  const tabs: (Tab & { id: AdvisorView })[] = [
    { id: 'chat', label: text('Chat') },
    { id: 'map', label: text('Mind Map'), ...(memories !== undefined && { count: memories }) },
  ];
  // The cast on the selected tab holds because each AdvisorView has an entry in tabs; a new view
  // needs one too. History and "new conversation" act on chats and therefore go away with the map
  // view.
  return (
    <header className="advisor-bar">
      <h1>{translate('Osmire AI')}</h1>
      <TabBar
        label={translate('Osmire AI view')}
        tabs={tabs}
        selected={tabs.find(({ id }) => id === view) as (typeof tabs)[number]}
        onSelect={({ id }) => onView(id)}
        controls={viewId}
      />
      <button
        type="button"
        className="advisor-context"
        aria-expanded={props.areOptionsOpen}
        onClick={props.onToggleOptions}
      >
        <LayersIcon size={16} aria-label={translate('AI context')} />
        <span>{sourceName(sourceId)}</span>
        {includeBoards && <b>{translate('+ Boards')}</b>}
        <ChevronDownIcon size={14} />
      </button>
      {view === 'chat' && (
        <>
          <IconButton label={translate('Open chat history')} onClick={props.onOpenHistory}>
            <HistoryIcon />
          </IconButton>
          <IconButton label={translate('Start new conversation')} onClick={props.onNewChat}>
            <ComposeIcon />
          </IconButton>
        </>
      )}
      <IconButton label={translate('Memory & preferences')} onClick={props.onOpenPreferences}>
        <SlidersIcon />
      </IconButton>
    </header>
  );
}
