/*
 * Shows the steps of a bot on a canvas, with one sheet to pick a step and another to set up the
 * selected one. Definition, selection, history and error are read from the editor's state through
 * selectors, and changes go back through the methods of the same editor, so no copy is kept here.
 * Selecting on the canvas sets `selectedId`, from which the step is looked up at each render and
 * handed to the inspector. For a viewer the canvas and the inspector are read-only.
 */
import { BotStepSheet } from '@/bots/editor/BotStepSheet';
import { useNarrowScreen } from '@/bots/editor/canvas/useNarrowScreen';
import { WorkflowCanvas } from '@/bots/editor/canvas/WorkflowCanvas';
import { StepInspector } from '@/bots/editor/inspector/StepInspector';
import { StepPicker } from '@/bots/editor/StepPicker';
import { useBotEditor, useEditorState } from '@/bots/editor/state/useBotEditor';
import { WorkflowMenu } from '@/bots/editor/WorkflowMenu';
import { removeStep } from '@/bots/workflow/graph';
import type { WorkflowStep } from '@/contract/botWorkflow';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { PlusIcon, RedoIcon, UndoIcon } from '@/ui/icons';

/**
 * Turns what the inspector reports into changes of the whole definition: an edited step replaces
 * the node with the same id, and the other nodes are passed on as they are. It is mounted with the
 * step's id as its key, so state inside starts afresh when another step is selected.
 */
function Inspector({ step }: { step: WorkflowStep }) {
  const editor = useBotEditor();
  const definition = useEditorState(({ draft }) => draft.definition);
  const bot = useEditorState((state) => state.bot);
  return (
    <StepInspector
      step={step}
      definition={definition}
      bot={bot}
      readOnly={bot.role === 'viewer'}
      onChange={(next) =>
        editor.change({
          ...definition,
          nodes: definition.nodes.map((node) => (node.id === next.id ? next : node)),
        })
      }
      onDelete={() => {
        // Both calls are needed: the first takes the step out of the definition, the second clears
        // an id that would otherwise still point to it.
        editor.change(removeStep(definition, step.id));
        editor.select(null);
      }}
      onClose={() => editor.select(null)}
      onConnect={(to, branch) => editor.connect(step.id, to, branch)}
    />
  );
}

/** The steps of the bot, and the settings of the one that is chosen. */
export function WorkflowTab() {
  useLanguage();
  const isNarrow = useNarrowScreen();
  const editor = useBotEditor();
  const definition = useEditorState(({ draft }) => draft.definition);
  const selectedId = useEditorState((state) => state.selectedId);
  const isPicking = useEditorState((state) => state.isPicking);
  // Selects a yes or no and not the list, so the value stays the same when `past` grows from one
  // entry to two.
  const canUndo = useEditorState(({ past }) => past.length > 0);
  const canRedo = useEditorState(({ future }) => future.length > 0);
  const isViewer = useEditorState(({ bot }) => bot.role === 'viewer');
  const error = useEditorState((state) => state.error);
  // Undefined when nothing is selected, but also when the selected id is no longer among the
  // nodes. The settings sheet is closed in both cases, so a stale id does no more than that.
  const step = definition.nodes.find(({ id }) => id === selectedId);
  // The number is given twice: once to choose the form and once to fill `{0}`. In English 3 nodes
  // give "3 steps".
  const count = translate(plural(definition.nodes.length, '{0} step', '{0} steps'), [
    definition.nodes.length,
  ]);
  return (
    <div className="studio-work">
      <WorkflowCanvas
        definition={definition}
        selectedId={selectedId}
        onSelect={editor.select}
        onChange={editor.change}
        onConnect={editor.connect}
        readOnly={isViewer}
        heading={
          <h2>
            {isNarrow ? (
              count
            ) : (
              <>
                {translate('Workflow')} <small>{count}</small>
              </>
            )}
          </h2>
        }
        actions={
          <>
            {isNarrow && <WorkflowMenu />}
            <span className="workflow-undo">
              <IconButton
                size="lg"
                label={translate('Undo')}
                disabled={!canUndo || isViewer}
                onClick={editor.undo}
              >
                <UndoIcon />
              </IconButton>
              <IconButton
                size="lg"
                label={translate('Redo')}
                disabled={!canRedo || isViewer}
                onClick={editor.redo}
              >
                <RedoIcon />
              </IconButton>
            </span>
            {!isNarrow && (
              <Button
                variant="secondary"
                leftIcon={<PlusIcon />}
                disabled={isViewer}
                onClick={() => editor.pickStep(true)}
              >
                {translate('Add step')}
              </Button>
            )}
          </>
        }
      />
      <BotStepSheet
        open={isPicking}
        label={translate('Step picker')}
        onClose={() => editor.pickStep(false)}
        hasScrim
        error={error}
      >
        <StepPicker />
      </BotStepSheet>
      <BotStepSheet
        open={step !== undefined}
        label={translate('Step settings')}
        onClose={() => editor.select(null)}
        error={error}
      >
        {step && <Inspector key={step.id} step={step} />}
      </BotStepSheet>
    </div>
  );
}
