/*
 * Draws the poll that a chat message carries, keeps its votes up to date and sends the changes a
 * person makes. Question and choices come with the message as props, while counts, own vote and
 * closing come from the query; the index of a choice joins the two. A record counts only if its
 * dialog, message and number of choices agree with the props. Changes go through one hook, which
 * puts the server's answer into the same cache entry that the card reads, so a vote shows without
 * waiting for the next refetch.
 */
import './pollCard.css';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { type CSSProperties, type MouseEvent, useRef, useState } from 'react';
import { isApiError } from '@/api/errors';
import type { PollRecord } from '@/contract/polls';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { currentSession } from '@/session/session';
import { CheckIcon, PollIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { toast } from '@/ui/overlays/toast';
import { pollQuery, pollsApi } from './pollsApi';

interface ChatPollCardProps {
  pollId: string;
  dialogId: number;
  /**
   * At zero or below, the server is not asked for the poll.
   */
  messageId: number;
  question: string;
  /**
   * The order matters: a vote sends the index of its choice, and the counts are looked up by it.
   */
  options: readonly string[];
  /** Its question or choices may be others than those that people have voted on. */
  isEdited: boolean;
}

/** Two presses on a message are a heart, on a vote they are a change of mind. */
const keepToItself = (event: MouseEvent) => event.stopPropagation();

/**
 * These two take the card away. Any other failure, such as a 503, leaves the last known votes on
 * the screen.
 */
const isRefused = (error: unknown) => isApiError(error) && [403, 404].includes(error.status);

/** One change at a time. Its answer is the newest that is known of the poll. */
function usePollChange(pollId: string) {
  const client = useQueryClient();
  // A ref changes at once. Two presses before the next render would both still see the state below
  // as false, and both would send.
  const isRunning = useRef(false);
  const [isChanging, setChanging] = useState(false);

  async function change(request: () => Promise<PollRecord>): Promise<void> {
    // Taken before the request, so that an answer arriving after this session has ended is neither
    // stored nor reported.
    const session = currentSession();
    if (isRunning.current || session === null) return;
    isRunning.current = true;
    setChanging(true);
    const { queryKey } = pollQuery(pollId);
    try {
      const poll = await request();
      if (session.ended.aborted) return;
      // One that was asked for earlier may still be on its way.
      await client.cancelQueries({ queryKey });
      // The answer is a whole record, so it replaces the entry instead of being merged into it.
      client.setQueryData(queryKey, poll);
    } catch {
      if (session.ended.aborted) return;
      toast.error('Could not update your vote', 'Check your connection and try again.');
      // The change may have reached the server although its answer was lost, so the votes are read
      // again. Nobody waits for that, and the buttons work again at once.
      void client.refetchQueries({ queryKey });
    } finally {
      // Reached from the early returns above as well, so an ended session cannot leave the guard
      // set.
      isRunning.current = false;
      setChanging(false);
    }
  }
  return { change, isChanging };
}

/** The poll of a message. Anybody can name any poll: only that of this very message counts. */
export function ChatPollCard(props: ChatPollCardProps) {
  const { pollId, dialogId, messageId, question, options, isEdited } = props;
  useLanguage();
  const myId = useAuthStore(({ user }) => user?.id);
  const { data, error } = useQuery({ ...pollQuery(pollId), enabled: messageId > 0 && !isEdited });
  const { change, isChanging } = usePollChange(pollId);
  // A message with three choices and a record with an optionCount of 2 give undefined here. As
  // data is there all the same, the card then says that the poll is unavailable instead of putting
  // votes under the wrong words.
  const poll =
    data?.dialogId === dialogId &&
    data.messageId === messageId &&
    data.optionCount === options.length
      ? data
      : undefined;
  // Without a connection the question can still be read: it stands in the message.
  const isUnavailable = isRefused(error) || (poll === undefined && data !== undefined);
  if (isEdited || isUnavailable) {
    return (
      <p className="chat-card chat-card-gone">
        <PollIcon size={18} />
        {isEdited
          ? translate(
              'This poll was changed after it was sent. Its votes were for other words, so they are not shown.',
            )
          : translate('This poll is unavailable in this conversation.')}
      </p>
    );
  }

  // Until a record is there, the card shows the choices with 0 votes and none of them marked.
  const { total = 0, counts = [], myVote = null } = poll ?? {};
  // A poll that is not loaded is not open either, so no vote can be sent before its state is
  // known.
  const isOpen = poll !== undefined && !poll.closedAt;
  const canChange = isOpen && !isChanging;
  return (
    <section className="chat-card poll" aria-label={translate('Poll: {0}', [question])}>
      <header>
        <b data-live={poll?.closedAt ? undefined : ''}>
          {poll?.closedAt ? translate('Poll closed') : translate('Live poll')}
        </b>
        <span>{translate(plural(total, '{0} vote', '{0} votes'), [total])}</span>
      </header>
      <p dir="auto" className="poll-question">
        {isolateNumbers(question)}
      </p>
      {options.map((option, index) => {
        // Counts of 1 and 2 with a total of 3 give 33 and 67. Each share is rounded alone, so
        // three choices with a vote each show 33% and add up to 99. With no votes it is 0, which
        // avoids dividing by zero.
        const share = total > 0 ? Math.round(((counts[index] ?? 0) / total) * 100) : 0;
        return (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: the choices of a poll never change
            key={index}
            type="button"
            className="poll-option"
            aria-pressed={index === myVote}
            // A disabled one would lose the focus with every vote.
            aria-disabled={!canChange}
            style={{ '--share': `${share}%` } as CSSProperties}
            onDoubleClick={keepToItself}
            onClick={() => canChange && change(() => pollsApi.vote(pollId, index))}
          >
            <span className="poll-mark">
              {index === myVote && <CheckIcon size={13} strokeWidth={3.5} />}
            </span>
            <bdi>{isolateNumbers(option)}</bdi>
            <small>{total > 0 && formatNumber(share / 100, { style: 'percent' })}</small>
          </button>
        );
      })}
      <footer>
        {myVote === null && !poll?.closedAt && (
          <span>{translate('Choose one option. You can change your vote.')}</span>
        )}
        {myVote !== null && (
          <span>
            <CheckIcon size={15} />
            {translate('Your vote is counted')}
          </span>
        )}
        {isOpen && (
          <div>
            {myVote !== null && (
              <button
                type="button"
                disabled={isChanging}
                onDoubleClick={keepToItself}
                onClick={() => change(() => pollsApi.removeVote(pollId))}
              >
                {translate('Remove vote')}
              </button>
            )}
            {poll.creatorId === myId && (
              <button
                type="button"
                disabled={isChanging}
                onDoubleClick={keepToItself}
                onClick={() => change(() => pollsApi.close(pollId))}
              >
                {translate('Close voting')}
              </button>
            )}
          </div>
        )}
      </footer>
    </section>
  );
}
