import { useSearchParams } from 'react-router';
import { text } from '@/i18n/text';
import {
  AiIcon,
  BellIcon,
  BotIcon,
  CalendarIcon,
  ChatIcon,
  type IconComponent,
  NotepadIcon,
} from '@/ui/icons';
import { useWorkspaces, type WorkspaceTab, workspaceOf } from './workspaces';

export type AssistantTab = 'all' | 'reminders' | 'calendar' | 'notes' | WorkspaceTab;

interface TabEntry {
  id: AssistantTab;
  label: string;
  Icon: IconComponent;
}

const ownTabs = new Set<AssistantTab>(['all', 'reminders', 'calendar', 'notes']);

/** In the order of the bar. All have their place from the start: none moves away from a finger. */
export const assistantTabs: readonly TabEntry[] = [
  { id: 'all', label: text('Messages'), Icon: ChatIcon },
  { id: 'advisor', label: text('Osmire AI'), Icon: AiIcon },
  { id: 'bots', label: text('Bots'), Icon: BotIcon },
  { id: 'reminders', label: text('Reminders'), Icon: BellIcon },
  { id: 'calendar', label: text('Calendar'), Icon: CalendarIcon },
  { id: 'notes', label: text('Notepad'), Icon: NotepadIcon },
];

/** What belongs to another feature opens once that has come. */
const canOpen = ({ id }: TabEntry) => ownTabs.has(id) || workspaceOf(id) !== undefined;

/** The tab stands in the address: it outlives a reload, and the browser's way back leads to the one before. */
export function useAssistantTab(isSaved: boolean) {
  const [parameters, setParameters] = useSearchParams();
  useWorkspaces();
  const asked = isSaved ? parameters.get('tab') : null;
  const tab = assistantTabs.filter(canOpen).find(({ id }) => id === asked)?.id ?? 'all';

  function chooseTab(next: AssistantTab) {
    setParameters((current) => {
      // They belong to what another tab shows.
      for (const name of ['tab', 'bot', 'talk']) current.delete(name);
      if (next !== 'all') current.set('tab', next);
      return current;
    });
  }
  return { tab, chooseTab };
}
