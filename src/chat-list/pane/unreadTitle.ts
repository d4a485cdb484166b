import { formatNumber, translate } from '@/i18n/translate';
import { whenAccountLeaves } from '@/session/accounts';

/** Tells in the window's title and on the app's icon how many messages wait. */
export function showUnreadTotal(total: number): void {
  const shown = total > 99 ? `${formatNumber(99)}+` : formatNumber(total);
  document.title = total > 0 ? `(${shown}) Osmire` : translate('Osmire');
  const change = total > 0 ? navigator.setAppBadge?.(total) : navigator.clearAppBadge?.();
  change?.catch(() => undefined);
}

whenAccountLeaves(() => showUnreadTotal(0));
