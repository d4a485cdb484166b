/*
 * Shows a plan and sends the ticked part of it to the board. PlanReview holds the chosen
 * operations, and ProposedChange draws one of them with its checkbox and field values. Applying
 * passes the whole choice to run as a single operation, together with the version the plan was
 * made for. If run returns nothing, the plan stays on screen; otherwise onApplied lets the parent
 * clear it.
 */
import { useId, useState } from 'react';
import type { Board, BoardOperation, BoardPlan } from '@/contract/boards';
import { formatNumber, translate } from '@/i18n/translate';
import { canEdit } from '@/tools/boards/boardRecords';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { useFocusOnArrival } from '@/ui/controls/useFocusOnArrival';
import { Checkbox } from '@/ui/forms/Checkbox';
import { AlertIcon } from '@/ui/icons';
import { arrowOnwards, describeOperation, formatPlanValue } from './planWording';

interface ProposedChangeProps {
  board: Board;
  operation: BoardOperation;
  isChosen: boolean;
  isDisabled: boolean;
  onChoose: () => void;
}

function ProposedChange(props: ProposedChangeProps) {
  const { board, operation, isChosen, isDisabled, onChoose } = props;
  // Only an update has old values to strike through. For other operations, and for a card no
  // longer on the board, this is undefined and the new values stand alone.
  const current =
    operation.type === 'updateCard' ? board.cards.find(({ id }) => id === operation.id) : undefined;
  // The badge already shows the type, and the description puts titles in place of the two ids. An
  // addCard with listId, title and dueDate leaves title and dueDate; an operation with nothing
  // else left gets no list at all.
  const fields = Object.entries(operation).filter(
    ([field]) => !['type', 'id', 'listId'].includes(field),
  );
  // The bdi element keeps a value written in the other direction from reordering the arrow next to
  // it.
  const shownValue = (field: string, value: unknown) => (
    <bdi>{formatPlanValue(board, field, value)}</bdi>
  );
  return (
    <li className="plan-change">
      <Checkbox checked={isChosen} disabled={isDisabled} onChange={onChoose}>
        <span dir="auto">{describeOperation(board, operation)}</span>
        <span className="badge">{translate(operation.type)}</span>
      </Checkbox>
      {fields.length > 0 && (
        <dl>
          {fields.map(([field, value]) => (
            <div key={field}>
              <dt>{translate(field)}</dt>
              <dd>
                {current && (
                  <>
                    <del>{shownValue(field, current[field as keyof typeof current])}</del>
                    <span aria-hidden="true"> {arrowOnwards()} </span>
                  </>
                )}
                <ins>{shownValue(field, value)}</ins>
              </dd>
            </div>
          ))}
        </dl>
      )}
    </li>
  );
}

interface PlanReviewProps {
  board: Board;
  plan: BoardPlan;
  busy: boolean;
  run: RunBoardOperation;
  onCard: (cardId: string) => void;
  onApplied: () => void;
}

/** What AI proposes. Only what is chosen here reaches the board, all of it or nothing. */
export function PlanReview({ board, plan, busy, run, onCard, onApplied }: PlanReviewProps) {
  const { summary, risks, operations } = plan;
  const titleId = useId();
  // Focus moves to the section when a plan arrives, so that keyboard and screen reader users land
  // on it. The tabIndex of -1 makes that possible without adding a tab stop.
  const review = useFocusOnArrival<HTMLElement>(plan);
  // Everything starts ticked. The operation objects themselves are held and compared by identity,
  // so two proposals that look alike can still be ticked separately.
  const [chosen, setChosen] = useState<readonly BoardOperation[]>(operations);
  // A refreshed board with another version locks the checkboxes and the apply button, because the
  // plan was made from cards that may have changed.
  const isStale = plan.version !== board.version;
  const isFixed = busy || isStale || !canEdit(board);
  // Comparing lengths is enough, since the choice is always a part of the operations without
  // duplicates.
  const hasAll = chosen.length === operations.length;

  async function apply() {
    // The plan's version is sent, not the board's, so a change made elsewhere that this page has
    // not seen yet leads to a refusal instead of a plan applied to different cards.
    const changed = await run({ type: 'applyPlan', operations: [...chosen] }, plan.version);
    if (changed) onApplied();
  }
  // Filtering the full list keeps the plan's order, whatever the order of ticking. The pressed
  // operation flips and the others stay as they are: with A and C chosen, pressing B keeps A, lets
  // B in and keeps C, which gives A, B, C.
  const toggle = (operation: BoardOperation) =>
    setChosen(operations.filter((each) => chosen.includes(each) !== (each === operation)));

  return (
    <section
      ref={review}
      tabIndex={-1}
      className="plan-review outline-none"
      aria-labelledby={titleId}
    >
      <h3 id={titleId}>{translate('Plan overview')}</h3>
      <p dir="auto">{summary}</p>
      {risks.map(({ text, cardId }) => (
        <div key={`${cardId} ${text}`} className="plan-risk">
          <AlertIcon size={18} className="shrink-0 text-warning" />
          <p className="min-w-0 flex-1">
            <b className="block font-medium text-muted">{translate('Delivery risk')}</b>
            <bdi>{text}</bdi>
          </p>
          {cardId !== undefined && (
            <Button variant="ghost" onClick={() => onCard(cardId)}>
              {translate('Open card')}
            </Button>
          )}
        </div>
      ))}
      {operations.length > 0 && (
        <>
          <header>
            <h3>
              {translate('Proposed board changes')} ({formatNumber(operations.length)})
            </h3>
            <Button
              variant="ghost"
              disabled={isFixed}
              onClick={() => setChosen(hasAll ? [] : operations)}
            >
              {translate(hasAll ? 'Deselect all' : 'Select all')}
            </Button>
          </header>
          <ul>
            {operations.map((operation, place) => (
              <ProposedChange
                // biome-ignore lint/suspicious/noArrayIndexKey: a plan never changes
                key={place}
                board={board}
                operation={operation}
                isChosen={chosen.includes(operation)}
                isDisabled={isFixed}
                onChoose={() => toggle(operation)}
              />
            ))}
          </ul>
        </>
      )}
      {isStale && (
        <p role="status" className="text-warning">
          {translate('The board changed. Prepare a new plan before applying changes.')}
        </p>
      )}
      {operations.length > 0 && canEdit(board) && (
        <Button fullWidth disabled={isFixed || chosen.length === 0} loading={busy} onClick={apply}>
          {translate('Apply selected changes')} ({formatNumber(chosen.length)})
        </Button>
      )}
      <small className="text-muted text-sm">
        {translate(
          'AI suggestions can be mistaken. Review dates, owners and dependencies before applying.',
        )}
      </small>
    </section>
  );
}
