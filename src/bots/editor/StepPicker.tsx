/*
 * Lists the types of step with a search field and adds the chosen one to the draft. A new step
 * comes without connections and is selected at once. Closing, by button or by going back, resets
 * the editor's `pickStep` state.
 */
import './stepPicker.css';
import { useState } from 'react';
import { freeCount } from '@/bots/editor/canvas/geometry';
import { createStep, MOST_STEPS } from '@/bots/workflow/graph';
import { stepTypes } from '@/bots/workflow/steps';
import type { StepType } from '@/contract/botWorkflow';
import { translate, useLanguage } from '@/i18n/translate';
import { searchFor } from '@/lib/searchText';
import { useBackHandler } from '@/page/useBackHandler';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';
import { StepIcon } from './canvas/StepIcon';
import { useBotEditor, useEditorState } from './state/useBotEditor';

const BACK_PRIORITY = 150;
/**
 * The order of `stepTypes` is the order in the list.
 */
const allTypes = Object.keys(stepTypes) as StepType[];

/**
 * Joins the translated label and description, so the search finds words of either in the language
 * of the screen.
 */
function textOf(type: StepType): string {
  const { label, description } = stepTypes[type];
  return `${translate(label)} ${translate(description)}`;
}

/** What can happen next. */
export function StepPicker() {
  useLanguage();
  const editor = useBotEditor();
  // At `MOST_STEPS` the types can still be read and searched, but their buttons are disabled.
  const isFull = useEditorState(({ draft }) => draft.definition.nodes.length >= MOST_STEPS);
  const isViewer = useEditorState(({ bot }) => bot.role === 'viewer');
  const [search, setSearch] = useState('');
  const isWanted = searchFor(search);
  const close = () => editor.pickStep(false);
  useBackHandler(true, close, BACK_PRIORITY);

  function add(type: StepType) {
    // Read at the moment of the click, so the step is added to the latest draft and not to that of
    // the last render.
    const { definition } = editor.store.getState().draft;
    const step = createStep(type, freeCount(definition.nodes));
    // Builds a new definition with a new list and leaves the former one untouched.
    editor.change({ ...definition, nodes: [...definition.nodes, step] });
    // Comes after the change, because the id is not in the draft before.
    editor.select(step.id);
  }

  return (
    <div className="inspector">
      <header>
        <h2>
          {translate('Add a step')}
          <small>{translate('Choose what happens next.')}</small>
        </h2>
        <IconButton label={translate('Close step picker')} variant="surface" onClick={close}>
          <XIcon />
        </IconButton>
      </header>
      <div className="step-search">
        <SearchInput value={search} onType={setSearch} placeholder={translate('Search steps')} />
      </div>
      <div className="step-types">
        {allTypes
          .filter((type) => isWanted(textOf(type)))
          .map((type) => (
            <button
              key={type}
              type="button"
              disabled={isViewer || isFull}
              onClick={() => add(type)}
            >
              <StepIcon type={type} />
              <span>
                <b>{translate(stepTypes[type].label)}</b>
                <small>{translate(stepTypes[type].description)}</small>
              </span>
            </button>
          ))}
      </div>
    </div>
  );
}
