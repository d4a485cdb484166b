import { useSearchParams } from 'react-router';
import { text } from '@/i18n/text';
import { BellIcon, CalendarIcon, ChatIcon, type IconComponent, NotepadIcon } from '@/ui/icons';

export type AssistantTab = 'all' | 'reminders' | 'calendar' | 'notes';

/** In the order of the bar. */
export const assistantTabs: readonly { id: AssistantTab; label: string; Icon: IconComponent }[] = [
  { id: 'all', label: text('Messages'), Icon: ChatIcon },
  { id: 'reminders', label: text('Reminders'), Icon: BellIcon },
  { id: 'calendar', label: text('Calendar'), Icon: CalendarIcon },
  { id: 'notes', label: text('Notepad'), Icon: NotepadIcon },
];

/** The tab stands in the address: it outlives a reload, and the browser's way back leads to the one before. */
export function useAssistantTab(isSaved: boolean) {
  const [parameters, setParameters] = useSearchParams();
  const asked = isSaved ? parameters.get('tab') : null;
  const tab = assistantTabs.find(({ id }) => id === asked)?.id ?? 'all';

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
