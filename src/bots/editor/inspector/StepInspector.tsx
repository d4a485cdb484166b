/*
 * Draws the panel for one step: its title, the fields of its type, and where the workflow goes
 * next. It keeps no copy of the step. Each edit builds a new step or connection and passes it to
 * the parent, whose new props come back down. The fields get config, variables and change through
 * a context. Lists and callbacks keep their identity between renders, so that memoised choices and
 * pickers are not drawn again with every letter.
 */
import './inspector.css';
import { replaceEqualDeep } from '@tanstack/react-query';
import { useMemo, useRef } from 'react';
import { StepIcon } from '@/bots/editor/canvas/StepIcon';
import { connectionHint } from '@/bots/editor/connectionHint';
import { stepNames } from '@/bots/editor/stepNames';
import { stepTypeOf, type WorkflowVariable, workflowVariables } from '@/bots/workflow/steps';
import type { BotDetail } from '@/contract/bots';
import type { WorkflowBranch, WorkflowDefinition, WorkflowStep } from '@/contract/botWorkflow';
import { translate, useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { TrashIcon, XIcon } from '@/ui/icons';
import { useLatest } from '@/ui/useLatest';
import { ChoiceField, type Option } from './fields';
import { StepFields } from './StepFields';
import { StepFieldContext } from './stepFieldContext';

const BACK_PRIORITY = 180;

/** The same object as long as it says the same, so that long choices are not drawn with every letter. */
function useUnchanged<T>(value: T): T {
  // Starts with the first value, so the first comparison finds the two the same.
  const known = useRef(value);
  // Returns the old object when both are deeply equal; otherwise a new one that reuses the parts
  // that did not change.
  known.current = replaceEqualDeep(known.current, value);
  return known.current;
}

/** With names as the cards have them: a new step is named in English, and shown in the language of the app. */
function shownVariables(
  definition: WorkflowDefinition,
  names: ReadonlyMap<string, string>,
): WorkflowVariable[] {
  // Maps the path of each step's result to the step's name. A step with id a and the name Ask a
  // question gives steps.a.value, which is then shown as “Ask a question · result”.
  const results = new Map([...names].map(([id, name]) => [`steps.${id}.value`, name]));
  // Variables that are not the result of a step keep their own label, translated. The path is
  // passed on unchanged, because it is what the placeholders contain.
  return workflowVariables(definition).map(({ path, label }) => {
    const name = results.get(path);
    const shown = name === undefined ? translate(label) : translate('{0} · result', [name]);
    return { path, label: shown };
  });
}

interface NextStepProps {
  label: string;
  branch: WorkflowBranch;
  step: WorkflowStep;
  definition: WorkflowDefinition;
  targets: readonly Option[];
  readOnly: boolean;
  onConnect: (to: string, branch: WorkflowBranch) => void;
}

function NextStep(props: NextStepProps) {
  const { label, branch, step, definition, targets, readOnly, onConnect } = props;
  const { nodes, edges } = definition;
  // The step alone does not identify the edge: a condition has one for true and one for false.
  const edge = edges.find(({ from, branch: other }) => from === step.id && other === branch);
  // A file may lead where the editor would not. Only what is shown can be taken back.
  const stray = nodes.find(({ id }) => id === edge?.to && !targets.some(([known]) => known === id));
  // Stays the same function across renders, as the memoised ChoiceField needs. The empty choice
  // arrives here as '' and is passed on as the end of the workflow.
  const connect = useLatest((to: string) => onConnect(to, branch));
  return (
    <ChoiceField
      label={label}
      value={edge?.to ?? ''}
      options={stray ? [...targets, [stray.id, translate(stray.title)]] : targets}
      disabled={readOnly}
      onChange={connect}
    />
  );
}

interface StepInspectorProps {
  step: WorkflowStep;
  definition: WorkflowDefinition;
  bot: Pick<BotDetail, 'credentials' | 'approvedHosts'>;
  readOnly: boolean;
  /**
   * Takes the complete step, not just the part that changed.
   */
  onChange: (step: WorkflowStep) => void;
  onDelete: () => void;
  onClose: () => void;
  /** Without a target the workflow ends there. */
  onConnect: (to: string, branch: WorkflowBranch) => void;
}

/** Everything that can be set of one step. Each change is handed on at once. */
export function StepInspector(props: StepInspectorProps) {
  const { step, definition, bot, readOnly, onChange, onDelete, onClose, onConnect } = props;
  useLanguage();
  // The panel has no closed state of its own, so the handler is on for as long as the panel is
  // drawn.
  useBackHandler(true, onClose, BACK_PRIORITY);
  const names = stepNames(definition);
  // shownVariables builds new objects on every render. Without useUnchanged the context value and
  // each picker would change with every letter typed.
  const variables = useUnchanged(shownVariables(definition, names));
  // Merges the part into the config: change({ kind: 'manual' }) leaves a stored command where it
  // is. A name can be emptied this way, but not removed.
  const change = useLatest((config: WorkflowStep['config']) =>
    onChange({ ...step, config: { ...step.config, ...config } }),
  );
  const { config } = step;
  // A new object here would make every reader of the context draw again, so it is rebuilt only
  // when one of its four parts changes.
  const fields = useMemo(
    () => ({ config, variables, readOnly, change }),
    [config, variables, readOnly, change],
  );
  // A step is offered neither itself nor a trigger as its next step.
  const others = definition.nodes.filter(({ id, type }) => id !== step.id && type !== 'trigger');
  // The empty id comes first and ends the workflow. Names come from stepNames, so steps that share
  // a title can be told apart.
  const targets = useUnchanged([
    ['', translate('End workflow')] as const,
    ...others.map(({ id }) => [id, names.get(id) ?? ''] as const),
  ]);
  const next = { step, definition, targets, readOnly, onConnect };
  // The title is shown translated but stored as typed. The first edit of a default title therefore
  // stores the words of the current language instead of the English ones.
  const title = translate(step.title);
  const { label } = stepTypeOf(step);
  const hint = connectionHint(step, definition);

  // The switch to a public page replaces the config instead of merging, so only the address is
  // carried over and a credential id is left behind. The step keeps its id, by which the edges
  // find it. A condition shows two next steps, every other type one. The last remaining step
  // cannot be deleted.
  return (
    <div className="inspector">
      <header>
        <StepIcon type={step.type} />
        <h2>
          {translate(label)}
          <small>{translate('Step settings')}</small>
        </h2>
        <IconButton label={translate('Close step settings')} variant="surface" onClick={onClose}>
          <XIcon />
        </IconButton>
      </header>
      <div className="inspector-fields">
        {hint && <p className="step-hint">{hint}</p>}
        <FormField label={translate('Step name')}>
          <TextInput
            dir={writingDirection(title)}
            value={title}
            maxLength={80}
            disabled={readOnly}
            onChange={({ target }) => onChange({ ...step, title: target.value })}
          />
        </FormField>
        <StepFieldContext value={fields}>
          <StepFields
            type={step.type}
            bot={bot}
            onUsePublicPage={() =>
              onChange({
                ...step,
                type: 'web',
                title: translate('Read a web page'),
                config: { action: 'read', url: String(config.url ?? '') },
              })
            }
          />
        </StepFieldContext>
        <hr />
        <h3>{translate('Next steps')}</h3>
        {step.type === 'condition' ? (
          <>
            <NextStep {...next} label={translate('Yes branch')} branch="true" />
            <NextStep {...next} label={translate('No branch')} branch="false" />
          </>
        ) : (
          <NextStep {...next} label={translate('Continue to')} branch="next" />
        )}
      </div>
      <footer>
        <Button
          variant="ghost"
          className="text-danger"
          leftIcon={<TrashIcon />}
          disabled={readOnly || definition.nodes.length === 1}
          onClick={onDelete}
        >
          {translate('Delete step')}
        </Button>
        <Button variant="secondary" onClick={onClose}>
          {translate('Done')}
        </Button>
      </footer>
    </div>
  );
}
