import { type KeyboardEvent, memo, useEffect, useRef } from 'react';
import { stepSummary } from '@/bots/editor/stepSummary';
import { stepTypeOf } from '@/bots/workflow/steps';
import type { WorkflowBranch, WorkflowStep } from '@/contract/botWorkflow';
import { translate, useLanguage } from '@/i18n/translate';
import { INPUT_TOP, portTop } from './geometry';
import { StepIcon } from './StepIcon';
import type { StepDragHandlers } from './useStepDrag';

export interface Source {
  id: string;
  branch: WorkflowBranch;
}

/** What can be done with the cards; the same object as long as they stay. */
export interface CardActions {
  drag: StepDragHandlers;
  press: (step: WorkflowStep) => void;
  nudge: (step: WorkflowStep, dx: number, dy: number) => void;
  connectTo: (step: WorkflowStep) => void;
  startFrom: (source: Source) => void;
}

interface StepCardProps {
  step: WorkflowStep;
  x: number;
  y: number;
  isSelected: boolean;
  /** The output of this card that waits for its destination. */
  pendingBranch: WorkflowBranch | undefined;
  /** Whether some output waits for a destination. */
  isTarget: boolean;
  readOnly: boolean;
  actions: CardActions;
}

const KEY_STEP = 20;
const directions: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-KEY_STEP, 0],
  ArrowRight: [KEY_STEP, 0],
  ArrowUp: [0, -KEY_STEP],
  ArrowDown: [0, KEY_STEP],
};

/** A step on the canvas. Only what has changed is drawn again, also while another card is dragged. */
export const StepCard = memo(function StepCard(props: StepCardProps) {
  const { step, x, y, isSelected, pendingBranch, isTarget, readOnly, actions } = props;
  const { drag } = actions;
  const language = useLanguage();
  const title = translate(step.title);
  const branches: WorkflowBranch[] = step.type === 'condition' ? ['true', 'false'] : ['next'];

  const card = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // Its settings may have taken the place where it stood.
    if (isSelected) card.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [isSelected]);

  function onKeyDown(event: KeyboardEvent) {
    const direction = directions[event.key];
    if (direction === undefined || readOnly) return;
    event.preventDefault();
    actions.nudge(step, ...direction);
  }

  return (
    <div
      ref={card}
      className="step-card"
      data-selected={isSelected || undefined}
      style={{ translate: `${x}px ${y}px` }}
    >
      <button
        ref={body}
        type="button"
        className="step-card-body"
        // The drawing keeps its sides; what is written on a card does not.
        dir={language === 'fa' ? 'rtl' : 'ltr'}
        aria-pressed={isSelected}
        onClick={() => actions.press(step)}
        onKeyDown={onKeyDown}
        {...(!readOnly && {
          onPointerDown: (event) => drag.begin(event, step),
          onPointerMove: drag.move,
          onPointerUp: drag.end,
          onPointerCancel: drag.cancel,
        })}
      >
        <StepIcon type={step.type} />
        <span>
          <small>{translate(stepTypeOf(step).label)}</small>
          <b>
            <bdi>{title}</bdi>
          </b>
        </span>
        <span className="step-card-summary">
          <bdi>{stepSummary(step)}</bdi>
        </span>
      </button>
      {step.type !== 'trigger' && (
        <button
          type="button"
          className="port port-in"
          style={{ top: INPUT_TOP }}
          aria-label={translate('Connect to {0}', [title])}
          disabled={!isTarget || readOnly}
          onClick={() => {
            // Once connected, this port cannot be pressed, and whoever works by keyboard would begin anew.
            body.current?.focus({ preventScroll: true });
            actions.connectTo(step);
          }}
        />
      )}
      {branches.map((branch) => {
        const name = { next: title, true: translate('Yes'), false: translate('No') }[branch];
        return (
          <button
            key={branch}
            type="button"
            className="port port-out"
            data-branch={branch}
            style={{ top: portTop[branch] }}
            aria-label={translate('Connect {0} output', [name])}
            title={translate('Connect output')}
            aria-pressed={branch === pendingBranch}
            disabled={readOnly}
            onClick={() => actions.startFrom({ id: step.id, branch })}
          />
        );
      })}
    </div>
  );
});
