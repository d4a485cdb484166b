import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { text } from '@/i18n/text';
import { formatNumber, translate } from '@/i18n/translate';
import { joinRequestsQuery } from '@/messaging/api/queries';
import { approveRequest, declineRequest } from '@/messaging/dialogs/groupMembership';
import { Avatar } from '@/ui/controls/Avatar';
import { Button } from '@/ui/controls/Button';
import { displayNameOf } from '@/ui/format';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';
import { Handle, ResultText } from '@/ui/search/ResultRow';

/** Who asks to be let in. One answer is on its way at a time. */
export function JoinRequests({ dialogId }: { dialogId: number }) {
  const { data: requests = [] } = useQuery({ ...joinRequestsQuery(dialogId), staleTime: 0 });
  const [reviewed, setReviewed] = useState<{ id: number; isApproved: boolean } | null>(null);
  if (requests.length === 0) return null;

  async function review(id: number, isApproved: boolean) {
    setReviewed({ id, isApproved });
    const isDone = await attempt(text('Could not review request'), (userId) =>
      isApproved ? approveRequest(userId, dialogId, id) : declineRequest(dialogId, id),
    );
    if (isDone) toast.success(isApproved ? text('Request approved') : text('Request declined'));
    setReviewed(null);
  }

  return (
    <section className="members-panel">
      <h3 className="members-title">
        {translate('Join requests')} · {formatNumber(requests.length)}
      </h3>
      <ul className="join-requests">
        {requests.map(({ id, username, displayName, avatarUrl }) => (
          <li key={id} className="join-request">
            <Avatar src={avatarUrl} name={displayName || username} size={38} />
            <ResultText name={displayNameOf({ displayName, username })}>
              <span className="result-detail">
                <Handle name={username} />
              </span>
            </ResultText>
            <span className="join-answers">
              <Button
                size="sm"
                variant="ghost"
                disabled={reviewed !== null}
                onClick={() => review(id, false)}
              >
                {translate('Decline')}
              </Button>
              <Button
                size="sm"
                disabled={reviewed !== null}
                loading={reviewed?.id === id && reviewed.isApproved}
                onClick={() => review(id, true)}
              >
                {translate('Approve')}
              </Button>
            </span>
          </li>
        ))}
      </ul>
    </section>
  );
}
