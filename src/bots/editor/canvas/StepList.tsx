/*
 * Renders a workflow as a numbered list, for reading and for choosing a step. StepList sorts the
 * steps with orderSteps, adds a hint to each where connectionHint gives one, and lists the
 * outgoing edges beneath its row. A click in StepRow passes the step's id to onSelect; the
 * selection itself is held by the parent.
 */
import './stepList.css';
import { memo } from 'react';
import { connectionHint } from '@/bots/editor/connectionHint';
import { stepNames } from '@/bots/editor/stepNames';
import { stepSummary } from '@/bots/editor/stepSummary';
import { stepTypeOf } from '@/bots/workflow/steps';
import type { WorkflowBranch, WorkflowDefinition, WorkflowStep } from '@/contract/botWorkflow';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { orderSteps } from './geometry';
import { StepIcon } from './StepIcon';

interface StepRowProps {
  step: WorkflowStep;
  isSelected: boolean;
  onSelect: (id: string) => void;
}

/**
 * With memo, a row is drawn again only when its step, its selection or onSelect changes. It calls
 * useLanguage itself because a change of language alters none of these props.
 */
const StepRow = memo(function StepRow({ step, isSelected, onSelect }: StepRowProps) {
  useLanguage();
  const title = translate(step.title);
  return (
    <button
      type="button"
      className="step-row"
      aria-label={translate('Edit {0}', [title])}
      aria-current={isSelected || undefined}
      onClick={() => onSelect(step.id)}
    >
      <StepIcon type={step.type} />
      <span>
        <small>{translate(stepTypeOf(step).label)}</small>
        <b>
          <bdi>{title}</bdi>
        </b>
        <span>
          <bdi>{stepSummary(step)}</bdi>
        </span>
      </span>
    </button>
  );
});

/**
 * Meant for the two outputs of a condition: 'next' would come out as "No", so the list below
 * leaves the word out for that branch.
 */
const branchWord = (branch: WorkflowBranch) =>
  branch === 'true' ? translate('Yes') : translate('No');

interface StepListProps {
  definition: WorkflowDefinition;
  selectedId: string | null;
  /** Always the same one, or every row is drawn with each letter that somebody types. */
  onSelect: (id: string) => void;
}

/** The workflow to be read from top to bottom. Under each step stands where it leads. */
export function StepList({ definition, selectedId, onSelect }: StepListProps) {
  useLanguage();
  // Maps step ids to the names shown as destinations, so that each edge needs just a lookup.
  const names = stepNames(definition);
  // The order fixes the numbers too: the step at index 0 is shown as 1. Hints are worked out from
  // the whole definition, since they depend on more than the step.
  const steps = orderSteps(definition).map((step) => ({
    step,
    hint: connectionHint(step, definition),
  }));
  return (
    <div className="step-list">
      <p>{translate('Tap a step to make it yours.')}</p>
      <ol>
        {steps.map(({ step, hint }, place) => (
          <li key={step.id}>
            <span className="step-number">{formatNumber(place + 1)}</span>
            <div>
              <StepRow step={step} isSelected={step.id === selectedId} onSelect={onSelect} />
              {hint && <p className="step-loose">{hint}</p>}
              <ul>
                {definition.edges
                  .filter(({ from }) => from === step.id)
                  .map(({ to, branch }, exit) => (
                    // biome-ignore lint/suspicious/noArrayIndexKey: an imported workflow may have one twice
                    <li key={`${branch} ${exit}`} data-branch={branch}>
                      <span>
                        {branch !== 'next' && (
                          <>
                            <b>{branchWord(branch)}</b>
                            {' · '}
                          </>
                        )}
                        <bdi>{names.get(to)}</bdi>
                      </span>
                    </li>
                  ))}
              </ul>
            </div>
          </li>
        ))}
      </ol>
      <p className="step-list-end">{translate('End of workflow')}</p>
    </div>
  );
}
