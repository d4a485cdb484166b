import { translate } from '@/i18n/translate';
import { typedUsername } from '@/lib/searchText';
import { useAuthStore } from '@/session/authStore';

/** What to tell people who give access to themselves; null when they have typed another name. */
export function explainOwnUsername(typed: string): string | null {
  const own = useAuthStore.getState().user?.username.toLowerCase();
  return typedUsername(typed).toLowerCase() === own
    ? translate('That is your own username. Enter the username of somebody else.')
    : null;
}
