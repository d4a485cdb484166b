/*
 * Shows one agreement to a member: the title and answer count, then either the form for a private
 * answer or, when answering is over, a plain list of options. An answer travels from the form
 * through answerPrivately and run to give, which sends it to the server. Private hints and the
 * button that withdraws one's own answer do not depend on that choice; they appear whenever the
 * item carries hints or an answer.
 */
import { useRef } from 'react';
import type { AgreementAnswer, PrivateHint } from '@/contract/together';
import { translate } from '@/i18n/translate';
import type { DetailProps } from '@/tools/together/hub/detail';
import { answerCount, describeOption } from '@/tools/together/itemWording';
import { togetherApi } from '@/tools/together/togetherApi';
import { Button } from '@/ui/controls/Button';
import { CheckIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { AgreementAnswerForm, hasAnswer } from './AgreementAnswerForm';

/**
 * Budget and distance put the value into the sentence. For time it is left out, and any other kind
 * reads as an exclusion to reconsider.
 */
function describeChange({ kind, value }: PrivateHint['changes'][number]): string {
  switch (kind) {
    case 'budget':
      return translate('Increase your budget to {0}', [value]);
    case 'distance':
      return translate('Allow travel up to {0} km', [value]);
    case 'time':
      return translate('Adjust your availability to include this option’s time');
    default:
      return translate('Reconsider your exclusion of this option');
  }
}

export function AgreementDetail({ item, seenAt, isBusy, run }: DetailProps) {
  const { id, title, status, currency, options = [], matches = [], privateHints = [] } = item;
  const { membershipChanged = false, expiresAt, myAnswer } = item;
  const top = useRef<HTMLDivElement>(null);
  const isMatched = status === 'matched';
  // An agreement without a match still takes answers, so members can adjust their limits. The
  // deadline itself is already too late: with expiresAt equal to seenAt the form is gone. Without
  // a deadline, time does not close it.
  const isOpen =
    (status === 'pending' || status === 'no_match') &&
    !membershipChanged &&
    (expiresAt === undefined || Date.parse(expiresAt) > seenAt);
  // With options a, b, c and matches [b], a matched agreement lists b alone. In any other state
  // the list stays whole.
  const shown = isMatched ? options.filter((option) => matches.includes(option.id)) : options;

  // When the fresh item already holds this answer, the failed request counts as a success.
  // Otherwise the first error goes on to run, unless the second request fails too: then its error
  // does.
  async function give(answer: AgreementAnswer) {
    try {
      await togetherApi.respond(id, answer);
    } catch (error) {
      // The last answer ends the agreement. Sent again because nothing was heard of it, it comes too late.
      if (!hasAnswer(await togetherApi.get(id), answer)) throw error;
    }
  }

  async function answerPrivately(answer: AgreementAnswer) {
    // What comes of it stands above the form.
    if (await run(() => give(answer))) {
      // The ref is empty if the view went away while run was waiting.
      top.current?.scrollIntoView({ block: 'center' });
    }
  }

  return (
    <>
      <div ref={top} className="together-words">
        <h3 dir="auto">{title && isolateNumbers(title)}</h3>
        <p className="text-muted">{answerCount(item)}</p>
      </div>
      {/* The form shows them again, each with its questions. */}
      {!isOpen && (
        <ul className="together-results">
          {shown.map((option) => (
            <li key={option.id}>
              {isMatched && <CheckIcon size={18} />}
              <span>
                <b dir="auto">{option.label}</b>
                <small>{describeOption(option, currency)}</small>
              </span>
            </li>
          ))}
        </ul>
      )}
      {privateHints.length > 0 && (
        <section className="together-hints">
          <h4>{translate('A private way forward')}</h4>
          <ul>
            {privateHints.map(({ optionId, changes }) => (
              <li key={optionId}>
                <bdi>{options.find((option) => option.id === optionId)?.label}</bdi>
                {': '}
                {changes.map(describeChange).join(' · ')}
              </li>
            ))}
          </ul>
        </section>
      )}
      {membershipChanged && (
        <p role="alert" className="together-error">
          {translate('The invited group changed. Start a new agreement with the current members.')}
        </p>
      )}
      {isOpen && (
        <AgreementAnswerForm key={id} item={item} isBusy={isBusy} onAnswer={answerPrivately} />
      )}
      {myAnswer && (
        <Button
          variant="ghost"
          className="together-remove"
          disabled={isBusy}
          onClick={() => run(() => togetherApi.withdraw(id))}
        >
          {translate('Delete my private answer')}
        </Button>
      )}
    </>
  );
}
