/*
 * Lays out the memory panel: a head, then either a placeholder or the explorer, then a foot with
 * coverage. The explorer owns the filter, the chosen id and the focus request. From these it
 * derives the memories to draw, which go to the canvas, and the chosen memory, which goes to the
 * inspector as well. Choices made in the lists come back through focusMemoryNode, those on the
 * canvas through a toggle. Canvas and inspector are drawn into a host element that can fill the
 * window.
 */
import './memoryMap.css';
import { useId, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { MemoryGraph, MemoryNode } from '@/advisor/memory/graph/memoryGraph';
import { nodeDisplayLabel } from '@/advisor/memory/graph/nodeLabels';
import type { MemoryMapStatus } from '@/advisor/memory/useMemoryMap';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { isMotionOff } from '@/appearance/perfStore';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { IconButton } from '@/ui/controls/IconButton';
import { CollapseIcon, ExpandIcon } from '@/ui/icons';
import { MapHead } from './MapHead';
import { MapTools } from './MapTools';
import { MemoryCoverageLine } from './MemoryCoverageLine';
import { MemoryGraphCanvas } from './MemoryGraphCanvas';
import { MemoryInspector } from './MemoryInspector';
import { MemoryList } from './MemoryList';
import { NoMapYet } from './NoMapYet';
import { findMemories, type MemoryFilter, shownMemories } from './shownMemories';
import type { MapFocus } from './useMapView';
import { useWholeWindow } from './useWholeWindow';

const MOST_REVISITED = 4;
const everything: MemoryFilter = { kind: 'all', search: '' };

interface MemoryGraphViewProps {
  /** Null while there is none that may be shown. */
  graph: MemoryGraph | null;
  status: MemoryMapStatus;
  /** What may be quoted from. */
  permittedIds: readonly number[];
  permittedBoardIds?: readonly string[];
  onRefresh: () => void;
  onChooseSource: () => void;
  /** Asks the advisor, about one memory or about all. Without it no question is offered. */
  onAsk?: (question: string, focusNodeId?: string) => void;
}

/**
 * One shared array, since a new one as default on every render would make the inspector gather its
 * sources again each time.
 */
const noBoards: readonly string[] = [];

/** What is remembered, as a map, and where each memory comes from. */
export function MemoryGraphView(props: MemoryGraphViewProps) {
  const { graph, status, permittedIds, permittedBoardIds = noBoards } = props;
  const { onRefresh, onChooseSource, onAsk } = props;
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const titleId = useId();
  // The explorer is mounted only while there is a graph. When the graph becomes null, the filter
  // and the choice are lost with it.
  return (
    <section className="memory-panel" aria-labelledby={titleId}>
      <MapHead
        titleId={titleId}
        graph={graph}
        status={status}
        onRefresh={onRefresh}
        onChooseSource={onChooseSource}
      />
      {graph === null ? (
        <NoMapYet status={status} onRefresh={onRefresh} />
      ) : (
        <MemoryExplorer
          graph={graph}
          permittedIds={permittedIds}
          permittedBoardIds={permittedBoardIds}
          onAsk={onAsk}
        />
      )}
      <footer className="memory-foot">
        {graph !== null && <MemoryCoverageLine coverage={graph.coverage} />}
        <p>
          {translate(
            isSimple
              ? 'Saved securely on this device from content you can access.'
              : 'Built on this device from conversations you allow and boards you can access. OMR1 and OGS1 messages use Osmire’s verified decryption path. No new server memory is created.',
          )}
        </p>
      </footer>
    </section>
  );
}

interface MemoryExplorerProps {
  graph: MemoryGraph;
  permittedIds: readonly number[];
  permittedBoardIds: readonly string[];
  onAsk?: MemoryGraphViewProps['onAsk'];
}

/** How the app itself calls people and conversations. All other labels are words of somebody, and stay as they are. */
const ownNames: ReadonlySet<string> = new Set([
  text('You'),
  text('Participant'),
  text('Saved Messages'),
]);

/**
 * "You" is translated whole. For a voice memory only the part before the first colon is, so in
 * "Transcript: see you" the spoken words stay untouched. If there is no colon, the pattern takes
 * the whole label.
 */
function inLanguageOfApp({ kind }: MemoryNode, label: string): string {
  if (ownNames.has(label)) return translate(label);
  // "Transcript: what was said"
  return kind === 'voice' ? label.replace(/^[^:]+/, (what) => translate(what)) : label;
}

/** A label takes a dozen patterns, and only what is shown or searched needs one. */
function labelsOf(graph: MemoryGraph) {
  // Keeps the labels as they were before translation. Translating happens on each call, so a
  // change of language needs no new cache.
  const labels = new Map<MemoryNode, string>();
  return (node: MemoryNode): string => {
    const label = labels.get(node) ?? nodeDisplayLabel(node, graph);
    labels.set(node, label);
    return inLanguageOfApp(node, label);
  };
}

function MemoryExplorer(props: MemoryExplorerProps) {
  const { graph, permittedIds, permittedBoardIds, onAsk } = props;
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const [filter, setFilter] = useState(everything);
  // An id rather than a node, because a new graph brings new node objects and the choice should
  // outlast them.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [focus, setFocus] = useState<MapFocus | null>(null);
  const { place, host, isWhole, toggle } = useWholeWindow('memory-work');
  const work = useRef(host);
  // Back closes the card first, and only while something is chosen.
  useBackHandler(selectedId !== null, () => {
    // What it is made of goes, and with it what has the focus there.
    if (document.activeElement?.closest('.memory-card')) {
      // This must come before the choice is cleared: the selector finds the memory by its pressed
      // state, which is gone afterwards.
      host.querySelector<HTMLElement>('.memory[aria-pressed="true"]')?.focus();
    }
    setSelectedId(null);
  });

  const labelOf = useMemo(() => labelsOf(graph), [graph]);
  // An id that the present graph does not contain gives null, and the card then shows as if
  // nothing were chosen.
  const selected = useMemo(
    () => graph.nodes.find(({ id }) => id === selectedId) ?? null,
    [graph, selectedId],
  );
  const found = useMemo(() => findMemories(graph.nodes, labelOf, filter), [graph, labelOf, filter]);
  // Choosing what is on the map already must not make another one.
  const shown = useMemo(() => shownMemories(found, null), [found]);
  // If the chosen memory is already shown, the same array is handed on, and the canvas sees no
  // change in its memories. Otherwise the list is made anew with the chosen one taken into
  // account.
  const memories = useMemo(
    () => (selected === null || shown.includes(selected) ? shown : shownMemories(found, selected)),
    [found, shown, selected],
  );
  // The last four decisions and tasks in graph order, latest place first: of six, these are the
  // 6th, 5th, 4th and 3rd. The filter has already made a new array, so reversing leaves the
  // graph's own nodes in order.
  const revisited = useMemo(
    () =>
      graph.nodes
        .filter(({ kind }) => kind === 'decision' || kind === 'task')
        .slice(-MOST_REVISITED)
        .reverse(),
    [graph],
  );

  // Changes only the given part: { search: 'north' } keeps the kind. The choice is dropped, as it
  // may not match the new filter.
  function narrow(next: Partial<MemoryFilter>) {
    setFilter((now) => ({ ...now, ...next }));
    setSelectedId(null);
  }

  function focusMemoryNode(node: MemoryNode) {
    // A memory outside the present filter would not be found on the map, so the filter switches to
    // its kind and the search is emptied. One that already matches leaves the filter alone.
    if (!found.includes(node)) setFilter({ kind: node.kind, search: '' });
    setSelectedId(node.id);
    // A new object each time, so asking for the same memory twice still changes the state.
    setFocus({ id: node.id });
    // With "nearest" the page stays still if the map is already in full view.
    work.current.scrollIntoView({
      block: 'nearest',
      behavior: isMotionOff() ? 'instant' : 'smooth',
    });
  }

  // The place marks a spot in the normal flow, while the portal draws into the host. Canvas and
  // inspector therefore stay the same React children when the host is moved, and keep their state.
  // Pressing the chosen memory again clears the choice.
  return (
    <>
      <MapTools filter={filter} onNarrow={narrow} onAsk={onAsk} />
      <div ref={place} className="memory-place" />
      {createPortal(
        <>
          <MemoryGraphCanvas
            memories={memories}
            found={found.length}
            edges={graph.edges}
            labelOf={labelOf}
            filter={filter}
            selected={selected}
            focus={focus}
            onToggle={({ id }) => setSelectedId(id === selectedId ? null : id)}
            controls={
              <IconButton
                label={translate(isWhole ? 'Exit full screen' : 'Full screen')}
                onClick={toggle}
              >
                {isWhole ? <CollapseIcon /> : <ExpandIcon />}
              </IconButton>
            }
          />
          <MemoryInspector
            graph={graph}
            selected={selected}
            permittedIds={permittedIds}
            permittedBoardIds={permittedBoardIds}
            labelOf={labelOf}
            onFocus={focusMemoryNode}
            onAsk={onAsk}
          />
        </>,
        host,
      )}
      {revisited.length > 0 && (
        <section className="memory-revisit">
          <header>
            <h3>{translate('Worth revisiting')}</h3>
            {!isSimple && <span>{translate('From your sources')}</span>}
          </header>
          <MemoryList memories={revisited} labelOf={labelOf} onFocus={focusMemoryNode} />
        </section>
      )}
    </>
  );
}
