/*
 * Lays the workflow out as a scrollable, zoomable plane of cards with the connections between
 * them. useFrame holds zoom, shift and scroll, while useStepDrag supplies the place of a card in
 * motion. Moves and connections are not stored here: they go up through onChange and onConnect and
 * come back as a new definition. Connecting takes two steps: an output sets source, then a
 * destination calls onConnect and clears it.
 */
import './canvas.css';
import { type CSSProperties, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { WorkflowBranch, WorkflowDefinition, WorkflowStep } from '@/contract/botWorkflow';
import { localDigits, translate, useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { FitIcon, MinusIcon, PlusIcon } from '@/ui/icons';
import { ConnectionLines } from './ConnectionLines';
import {
  type Frame,
  fitWorkflow,
  LEAST_ZOOM,
  MOST_ZOOM,
  movedBy,
  type Point,
  worldSize,
  zoomTo,
} from './geometry';
import { type CardActions, type Source, StepCard } from './StepCard';
import { type StepPlace, useStepDrag } from './useStepDrag';

const BACK_PRIORITY = 120;

/**
 * Copies only the node that moves. The others keep their identity, so their memoized cards need
 * not be drawn again. An unknown id changes no position.
 */
function moveStep(definition: WorkflowDefinition, { id, x, y }: StepPlace): WorkflowDefinition {
  const nodes = definition.nodes.map((node) =>
    node.id === id ? { ...node, position: { x, y } } : node,
  );
  return { ...definition, nodes };
}

/** The workflow shown whole as often as its steps become others, but not when they are moved. */
function useFrame(definition: WorkflowDefinition) {
  const area = useRef<HTMLDivElement>(null);
  const [frame, setFrame] = useState<Frame>({ zoom: 1, shift: { x: 0, y: 0 } });
  // Reads the size and scroll position at the moment of the call; without an element all values
  // are 0.
  const measure = () => {
    const { clientWidth = 0, clientHeight = 0, scrollLeft = 0, scrollTop = 0 } = area.current ?? {};
    return { width: clientWidth, height: clientHeight, scroll: { x: scrollLeft, y: scrollTop } };
  };
  // When fitWorkflow returns null, the present frame stays.
  const fit = () => {
    const next = fitWorkflow(definition, measure());
    if (next !== null) setFrame(next);
  };
  // Serves as a key for the set and order of steps: ids a, b and c give "a:b:c". Moving a card
  // leaves it equal, so the view does not jump after a drag.
  const steps = definition.nodes.map(({ id }) => id).join(':');
  // biome-ignore lint/correctness/useExhaustiveDependencies: moves do not count
  useLayoutEffect(fit, [steps]);
  // Scrolling waits for the render with the new frame, because the browser limits scrollTo to the
  // size the content has at that time. A frame without scroll leaves the position alone.
  useLayoutEffect(() => {
    if (frame.scroll) area.current?.scrollTo(frame.scroll.x, frame.scroll.y);
  }, [frame]);
  const zoomBy = (change: number) =>
    setFrame(zoomTo(frame.zoom + change, frame, definition, measure()));
  return { area, frame, fit, zoomBy };
}

export interface WorkflowCanvasProps {
  definition: WorkflowDefinition;
  selectedId: string | null;
  /** Always the same one. */
  onSelect: (id: string) => void;
  onChange: (definition: WorkflowDefinition) => void;
  onConnect: (from: string, to: string, branch: WorkflowBranch) => void;
  readOnly: boolean;
}

interface VisualCanvasProps extends WorkflowCanvasProps {
  /** The output that waits for its destination. */
  source: Source | null;
  setSource: (source: Source | null) => void;
}

/** Steps as cards that can be moved, and connected from output to input. Its directions are those of the hand. */
export function VisualCanvas(props: VisualCanvasProps) {
  const { definition, selectedId, readOnly, source, setSource } = props;
  useLanguage();
  const { area, frame, fit, zoomBy } = useFrame(definition);
  const { zoom, shift } = frame;
  // Lets the memoized actions read current props when an event comes, without being rebuilt for
  // each new definition.
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  // The port is looked up by its pressed state, which it has only while source is set, so focus
  // moves before source is cleared.
  function stopConnecting() {
    // What has the focus goes or can no longer be pressed; whoever works by keyboard goes on where they began.
    area.current?.querySelector<HTMLElement>('.port[aria-pressed="true"]')?.focus();
    setSource(null);
  }
  useBackHandler(source !== null, stopConnecting, BACK_PRIORITY);

  const { place, handlers: drag } = useStepDrag(zoom, (moved) =>
    latest.current.onChange(moveStep(latest.current.definition, moved)),
  );
  // Every card receives this object. A new one on each render would defeat their memo, so it
  // depends on drag alone and takes the rest from latest.
  const actions = useMemo((): CardActions => {
    const connectTo = ({ id }: WorkflowStep) => {
      const { source: from, onConnect, setSource: change } = latest.current;
      if (from === null) return;
      onConnect(from.id, id, from.branch);
      change(null);
    };
    return {
      drag,
      connectTo,
      press: (step) => {
        // A click that belongs to a drag must not connect anything; it just selects the step.
        const isRelease = drag.tookClick();
        const { source: from, onSelect, readOnly: isFixed } = latest.current;
        // While an output waits, the whole card acts as a destination. Triggers have no input
        // port, so pressing one selects it, as does any press when read-only.
        if (from !== null && step.type !== 'trigger' && !isRelease && !isFixed) connectTo(step);
        else onSelect(step.id);
      },
      nudge: ({ id, position }, dx, dy) => {
        const { definition: current, onChange } = latest.current;
        onChange(moveStep(current, { id, ...movedBy(position, dx, dy) }));
      },
      startFrom: (next) => latest.current.setSource(next),
    };
  }, [drag]);

  // Cards and lines both read from this map, which keeps them together during a drag. Stored
  // positions are moved by shift: x -40 with a shift of 60 is drawn at 20.
  const places = new Map<string, Point>(
    definition.nodes.map(({ id, position }) => {
      // The dragged step takes its temporary place; its stored position is still the old one.
      const { x, y } = place?.id === id ? place : position;
      return [id, { x: x + shift.x, y: y + shift.y }];
    }),
  );
  // CSS scale does not change the space an element takes up, so the wrapper gets the scaled size
  // for scrolling: a world 1200 wide at zoom 0.5 takes 600.
  const { width, height } = worldSize([...places.values()]);

  return (
    <div className="canvas-frame">
      <div ref={area} className="canvas-area" dir="ltr">
        <div style={{ width: width * zoom, height: height * zoom }}>
          <div
            className="canvas-world"
            style={{ width, height, scale: zoom, '--zoom': zoom } as CSSProperties}
          >
            <ConnectionLines edges={definition.edges} placeOf={(id) => places.get(id)} />
            {definition.nodes.map((step) => (
              <StepCard
                key={step.id}
                step={step}
                x={places.get(step.id)?.x ?? 0}
                y={places.get(step.id)?.y ?? 0}
                isSelected={step.id === selectedId}
                pendingBranch={source?.id === step.id ? source.branch : undefined}
                isTarget={source !== null}
                readOnly={readOnly}
                actions={actions}
              />
            ))}
          </div>
        </div>
      </div>
      {source !== null && (
        <div className="canvas-float canvas-hint">
          <span role="status">{translate('Choose a destination step')}</span>
          <Button variant="ghost" onClick={stopConnecting}>
            {translate('Cancel')}
          </Button>
        </div>
      )}
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be a flex container everywhere */}
      <div className="canvas-float canvas-zoom" role="group" aria-label={translate('Zoom')}>
        <IconButton
          size="lg"
          label={translate('Zoom out')}
          disabled={zoom <= LEAST_ZOOM}
          onClick={() => zoomBy(-0.1)}
        >
          <MinusIcon />
        </IconButton>
        <output>{localDigits(`${Math.round(zoom * 100)}%`)}</output>
        <IconButton
          size="lg"
          label={translate('Zoom in')}
          disabled={zoom >= MOST_ZOOM}
          onClick={() => zoomBy(0.1)}
        >
          <PlusIcon />
        </IconButton>
        <IconButton size="lg" label={translate('Fit workflow')} onClick={fit}>
          <FitIcon />
        </IconButton>
      </div>
    </div>
  );
}
