/*
 * Shows the latest entries of the audit log, a line for each, in the order in which the server
 * sent them. One request fetches them all, and its outcome leads to one of four things: a spinner,
 * a notice with a retry, a sentence for an empty log, or the list.
 */
import { describeApiError } from '@/api/errors';
import type { AuditEntry } from '@/contract/admin';
import { formatDateTime, formatRelativeTime } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { Spinner } from '@/ui/controls/Spinner';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { toast } from '@/ui/overlays/toast';
import { Handle } from './AccountLine';
import { adminApi } from './adminApi';
import { NotLoaded } from './NotLoaded';
import { useAnswer } from './useAnswer';

/**
 * Sent as the limit in place of the 100 that getAuditLog takes by default. The panel offers no way
 * to older entries.
 */
const NEWEST = 150;

/**
 * A target of type "member" with id 7 ends the line with "→ member 7"; with a null id it is "→
 * member", without a stray "null".
 */
function LogLine({ entry }: { entry: AuditEntry }) {
  const { action, actor_username, ip, target_type, target_id, created_at } = entry;
  return (
    <li>
      <span>
        <bdi dir="ltr" className="record-event">
          {action}
        </bdi>{' '}
        <bdi dir="ltr">
          <Handle username={actor_username} ip={ip} />
          {target_type && (
            <span className="whitespace-nowrap">
              {` → ${[target_type, target_id].filter((part) => part !== null).join(' ')}`}
            </span>
          )}
        </bdi>
      </span>
      <time dateTime={created_at} title={formatDateTime(created_at)}>
        {formatRelativeTime(created_at)}
      </time>
    </li>
  );
}

/** What staff have done, and from where. */
export function AuditLogPanel() {
  useLanguage();
  const { data, error, isLoading, reload } = useAnswer('log', () => adminApi.getAuditLog(NEWEST), {
    // The toast also covers a failure while a list is on screen, when the notice below stays away
    // because data is not null.
    onFailure: (failure) => toast.error('Could not load the audit log', describeApiError(failure)),
  });
  return (
    <SettingsSection
      className="admin-wide"
      title={translate('Audit log')}
      description={translate('Every privileged action, newest first. Read-only.')}
    >
      {data === null && !error && <Spinner className="mx-auto" size={24} />}
      {data === null && error !== null && <NotLoaded isLoading={isLoading} onRetry={reload} />}
      {data?.length === 0 && <p>{translate('Nothing has been recorded yet.')}</p>}
      {data !== null && data.length > 0 && (
        <ul className="record-lines">
          {data.map((entry) => (
            <LogLine key={entry.id} entry={entry} />
          ))}
        </ul>
      )}
    </SettingsSection>
  );
}
