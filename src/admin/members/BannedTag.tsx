/*
 * Marks an account as banned with a translated badge; callers decide when.
 */
import { translate } from '@/i18n/translate';

export function BannedTag() {
  return <span className="badge banned-tag">{translate('Banned')}</span>;
}
