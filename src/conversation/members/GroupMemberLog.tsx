/*
 * Reads the log of a group's members and draws one row for each entry, in the order in which the
 * query returns them. Until there are entries it shows a spinner or the error; an empty log gets a
 * line of its own.
 */
import { useQuery } from '@tanstack/react-query';
import { describeError } from '@/api/errors';
import { readFailure } from '@/api/readFailure';
import { formatRelativeTime } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { memberLogQuery } from '@/messaging/api/queries';
import { Badge } from '@/ui/controls/Badge';
import { Spinner } from '@/ui/controls/Spinner';
import { Handle } from '@/ui/search/ResultRow';

/** Who came, went and was given another role, newest first. */
export function GroupMemberLog({ dialogId }: { dialogId: number }) {
  useLanguage();
  // With a stale time of zero, entries from the cache are drawn at once and read again in the
  // background whenever the log is mounted.
  const reading = useQuery({ ...memberLogQuery(dialogId), staleTime: 0 });
  const { data: entries } = reading;
  const error = readFailure(reading);
  // The error counts only while there is nothing to draw: if a later reading fails, the entries
  // already at hand stay.
  if (entries === undefined) {
    if (error === null) return <Spinner className="mx-auto my-10" size={26} />;
    return <p className="py-10 text-center text-muted">{describeError(error)}</p>;
  }
  if (entries.length === 0) {
    return <p className="py-10 text-center text-muted">{translate('Nothing recorded yet.')}</p>;
  }
  return (
    <ul>
      {entries.map(({ id, event, username, actorUsername, createdAt }) => (
        <li key={id} className="member-event">
          {/* The server's own word. */}
          <Badge>
            <bdi>{event}</bdi>
          </Badge>
          <span className="min-w-0 grow wrap-anywhere">
            <span className="font-semibold">
              <Handle name={username} />
            </span>
            {actorUsername && (
              <span className="text-muted"> · {translate('by @{0}', [actorUsername])}</span>
            )}
          </span>
          <time dateTime={createdAt} className="shrink-0 text-muted text-sm">
            {formatRelativeTime(createdAt)}
          </time>
        </li>
      ))}
    </ul>
  );
}
