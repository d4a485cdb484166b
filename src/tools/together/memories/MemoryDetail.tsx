/*
 * Shows one shared memory with its approvals and offers the answers that its status and the
 * reader's own part in it still allow. The content comes from `useTogetherOpened`, and whether it
 * could be opened decides if approving is possible. Each answer is a `togetherApi.respond` call
 * handed to `run`, and a removal also clears the opened content from the query cache.
 */
import { useQueryClient } from '@tanstack/react-query';
import { formatDate } from '@/i18n/dates';
import { translate } from '@/i18n/translate';
import type { DetailProps } from '@/tools/together/hub/detail';
import { useTogetherOpened } from '@/tools/together/sealing/openedItem';
import { TogetherOpenedContent } from '@/tools/together/TogetherOpenedContent';
import { isClosed, togetherApi, togetherOpenKey } from '@/tools/together/togetherApi';
import { Button } from '@/ui/controls/Button';
import { CheckIcon } from '@/ui/icons';

export function MemoryDetail({ item, userId, isBusy, run, onShowMessage }: DetailProps) {
  const client = useQueryClient();
  // `opened` stays undefined while the content loads and when it cannot be opened. That blocks
  // approving, but not declining or asking for removal.
  const { data: opened } = useTogetherOpened(item);
  const { id, status, sourceMessageId, approvals = [], removals = [] } = item;
  const hasApproved = approvals.some((approval) => approval.userId === userId);
  // Whoever has already asked for removal gets no second button. The other person still sees one,
  // worded as a confirmation once the status is `removal_requested`.
  const canRemove = !isClosed(item) && !removals.includes(userId);
  const respond = (action: 'approve' | 'reject' | 'remove') => togetherApi.respond(id, { action });

  return (
    <>
      {isClosed(item) ? (
        <p className="text-muted">{translate('This memory has been removed.')}</p>
      ) : (
        <TogetherOpenedContent item={item} />
      )}
      <ul className="together-approvals">
        {approvals.map((approval) => (
          <li key={approval.userId}>
            <CheckIcon size={15} />
            {approval.userId === userId
              ? translate('You approved')
              : translate('The other person approved')}
            {' · '}
            {formatDate(approval.at)}
          </li>
        ))}
      </ul>
      {sourceMessageId != null && (
        <Button variant="subtle" onClick={() => onShowMessage(sourceMessageId)}>
          {translate('See the original message')}
        </Button>
      )}
      {status === 'pending' && !hasApproved && (
        <div className="together-actions">
          {/* Nobody approves what they could not read. */}
          <Button
            disabled={isBusy || opened === undefined}
            onClick={() => run(() => respond('approve'))}
          >
            {translate('Approve shared memory')}
          </Button>
          <Button
            variant="secondary"
            disabled={isBusy}
            onClick={() => run(() => respond('reject'))}
          >
            {translate('Decline')}
          </Button>
        </div>
      )}
      {canRemove && (
        <Button
          variant="ghost"
          className="together-remove"
          disabled={isBusy}
          onClick={() =>
            run(async () => {
              // Awaited first: if the request fails, the line below is not reached and the opened
              // content stays cached.
              await respond('remove');
              // Query keys match by prefix, so this short key drops the entries for all statuses,
              // IVs and key versions that `useTogetherOpened` appends to it.
              client.removeQueries({ queryKey: togetherOpenKey(userId, id) });
            })
          }
        >
          {status === 'removal_requested'
            ? translate('Confirm removal')
            : translate('Request removal')}
        </Button>
      )}
    </>
  );
}
