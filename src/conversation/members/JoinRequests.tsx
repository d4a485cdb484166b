/*
 * Merges two sources of waiting people into one list with buttons to approve or decline: the
 * requests fetched for the dialog and the unsigned members handed in by the parent. Rows are drawn
 * from a remembered list that only grows, while the fresh merge decides whether a row still offers
 * its buttons. A press goes through review, which locks the buttons, lets answer pick the
 * membership call and notes the outcome for the row.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { GroupMember, JoinRequest } from '@/contract/groups';
import { text } from '@/i18n/text';
import { formatNumber, translate } from '@/i18n/translate';
import { joinRequestsQuery } from '@/messaging/api/queries';
import {
  addMember,
  approveRequest,
  declineRequest,
  removeMember,
} from '@/messaging/dialogs/groupMembership';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { classNames } from '@/ui/classNames';
import { Avatar } from '@/ui/controls/Avatar';
import { Button } from '@/ui/controls/Button';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';
import { Handle, ResultText } from '@/ui/search/ResultRow';

interface JoinRequestsProps {
  dialogId: number;
  /** The server lists them already. For everybody else they wait like those who ask. */
  unsigned?: readonly GroupMember[];
}

const asRequest = ({ id, username, display_name, avatar_url }: GroupMember): JoinRequest => ({
  id,
  username,
  displayName: display_name ?? '',
  avatarUrl: avatar_url,
});

/**
 * Who waits to be let in. One answer is on its way at a time. Whoever has one keeps their place: the next person would
 * come under a finger that presses once more.
 */
export function JoinRequests({ dialogId, unsigned = [] }: JoinRequestsProps) {
  // Set after the spread so that it wins over a value from the query: cached requests count as
  // stale at once.
  const { data: asking = [] } = useQuery({ ...joinRequestsQuery(dialogId), staleTime: 0 });
  const isListed = (id: number) => unsigned.some((member) => member.id === id);
  // Somebody in both sources appears once, as the unsigned member: asking 5 and 7 with unsigned 7
  // gives 5, 7. A second 7 would repeat a React key below.
  const requests = [...asking.filter(({ id }) => !isListed(id)), ...unsigned.map(asRequest)];
  const [people, setPeople] = useState<readonly JoinRequest[]>([]);
  const [answers, setAnswers] = useState<Readonly<Record<number, string>>>({});
  // The row whose answer is on its way, or null. While it is set, the buttons of all rows are
  // disabled.
  const [reviewed, setReviewed] = useState<{ id: number; isApproved: boolean } | null>(null);

  const added = requests.filter(({ id }) => !people.some((known) => known.id === id));
  // Setting state while rendering makes React render again straight away. The length check ends
  // this: on the next pass the new people are known and nothing is added.
  if (added.length > 0) setPeople([...people, ...added]);
  if (people.length === 0) return null;

  function answer(userId: number, person: JoinRequest, isApproved: boolean): Promise<void> {
    const { id } = person;
    // A listed person has no request to answer, so approving goes through addMember and declining
    // through removeMember.
    if (isListed(id)) {
      return isApproved ? addMember(userId, dialogId, person) : removeMember(userId, dialogId, id);
    }
    return isApproved ? approveRequest(userId, dialogId, id) : declineRequest(dialogId, id);
  }

  async function review(person: JoinRequest, isApproved: boolean) {
    const { id } = person;
    setReviewed({ id, isApproved });
    const isDone = await attempt(text('Could not review request'), (userId) =>
      answer(userId, person, isApproved),
    );
    if (isDone) {
      const outcome = isApproved ? text('Request approved') : text('Request declined');
      // Stored only on success. After a failure the row keeps its buttons as long as the person is
      // still among the requests.
      setAnswers((known) => ({ ...known, [id]: outcome }));
      toast.success(outcome);
    }
    setReviewed(null);
  }

  return (
    <section className="members-panel">
      <h3 className="members-title">
        {translate('Join requests')} · {formatNumber(requests.length)}
      </h3>
      <ul className="join-requests">
        {people.map((person) => {
          const { id, username, avatarUrl } = person;
          const name = nameOfPerson(id, person);
          // The row under review stays open even if a refetch drops it from requests before the
          // call ends. Later a missing person shows the stored outcome, or “No longer waiting” if
          // none was given here.
          const isOpen = reviewed?.id === id || requests.some((request) => request.id === id);
          return (
            <li key={id} className="join-request">
              <Avatar src={avatarUrl} name={name} size={38} isNamedBeside />
              <ResultText name={name}>
                <span className="result-detail">
                  <Handle name={username} />
                  {isListed(id) && ` · ${translate('not approved yet')}`}
                </span>
              </ResultText>
              <span className="join-answers">
                <span className={classNames('join-choice', !isOpen && 'invisible')}>
                  <Button
                    size="sm"
                    variant="ghost"
                    disabled={reviewed !== null}
                    onClick={() => review(person, false)}
                  >
                    {translate('Decline')}
                  </Button>
                  <Button
                    size="sm"
                    disabled={reviewed !== null}
                    loading={reviewed?.id === id && reviewed.isApproved}
                    onClick={() => review(person, true)}
                  >
                    {translate('Approve')}
                  </Button>
                </span>
                {!isOpen && (
                  <span className="join-answer">
                    {translate(answers[id] ?? text('No longer waiting'))}
                  </span>
                )}
              </span>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
