import { text } from '@/i18n/text';
import { searchFor } from '@/lib/searchText';
import type { AdvisorSession } from './advisorChat';

interface ChatGroup {
  /** In English. */
  label: string;
  sessions: AdvisorSession[];
}

const labels = [text('Today'), text('Yesterday'), text('Previous 7 Days'), text('Older')];

/** The chats that hold what is searched, by the day on which they last went on. */
export function groupChats(
  sessions: readonly AdvisorSession[],
  search: string,
  now = new Date(),
): ChatGroup[] {
  const isWanted = searchFor(search.trim());
  const found = sessions.filter(
    ({ title, turns }) => isWanted(title) || turns.some(({ content }) => isWanted(content)),
  );
  // Days of the calendar: one of them may have 23 hours.
  const midnight = (daysAgo: number) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo).getTime();
  const bounds = [midnight(0), midnight(1), midnight(7), Number.NEGATIVE_INFINITY];
  const placeOf = ({ updatedAt, createdAt }: AdvisorSession) =>
    bounds.findIndex((bound) => (updatedAt || createdAt) >= bound);
  return labels
    .map((label, place) => ({
      label,
      sessions: found.filter((session) => placeOf(session) === place),
    }))
    .filter((group) => group.sessions.length > 0);
}
