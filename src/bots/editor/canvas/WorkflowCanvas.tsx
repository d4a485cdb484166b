/*
 * Draws a bar above a workflow and below it one of two views, the list or the drawing. The buttons
 * write the choice into state, and the view is worked out from that choice and the screen width
 * during render. Both views take their selection from the parent, so switching between them keeps
 * it.
 */
import './workflow.css';
import { type ReactNode, useState } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { ListIcon, MeshIcon } from '@/ui/icons';
import type { Source } from './StepCard';
import { StepList } from './StepList';
import { useNarrowScreen } from './useNarrowScreen';
import { VisualCanvas, type WorkflowCanvasProps } from './VisualCanvas';

type View = 'list' | 'canvas';

/**
 * `as const` keeps the keys as literal types, so that a press can hand them to setChosen without a
 * cast.
 */
const views = [
  { key: 'list', name: text('Step list'), label: text('Steps'), Icon: ListIcon },
  { key: 'canvas', name: text('Visual canvas'), label: text('Canvas'), Icon: MeshIcon },
] as const;

interface FramedCanvasProps extends WorkflowCanvasProps {
  heading: ReactNode;
  /** At the end of the bar. */
  actions: ReactNode;
}

/** A workflow as a list or as a drawing. Until somebody chooses, phones show the list. */
export function WorkflowCanvas({ heading, actions, ...canvas }: FramedCanvasProps) {
  useLanguage();
  const isNarrow = useNarrowScreen();
  const [chosen, setChosen] = useState<View | null>(null);
  // Held here because the drawing unmounts while the list is shown; the value outlasts the switch.
  const [source, setSource] = useState<Source | null>(null);
  // A choice outranks the width: null on a 600px screen gives the list, but once a button was
  // pressed, resizing changes nothing.
  const view = chosen ?? (isNarrow ? 'list' : 'canvas');
  const { definition, selectedId, onSelect } = canvas;
  return (
    <div className="workflow" data-view={view}>
      <div className="workflow-bar">
        {heading}
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be a flex container everywhere */}
        <div className="tab-bar" role="group" aria-label={translate('Workflow view')}>
          {views.map(({ key, name, label, Icon }) => (
            <button
              key={key}
              type="button"
              className="tab"
              aria-label={translate(name)}
              title={translate(name)}
              aria-pressed={key === view}
              onClick={() => setChosen(key)}
            >
              <Icon size={16} />
              <span>{translate(label)}</span>
            </button>
          ))}
        </div>
        {actions}
      </div>
      {view === 'list' ? (
        <StepList definition={definition} selectedId={selectedId} onSelect={onSelect} />
      ) : (
        <VisualCanvas {...canvas} source={source} setSource={setSource} />
      )}
    </div>
  );
}
