/*
 * Draws the memories as buttons over the SVG ground and handles pointer, keyboard and zoom. The
 * memories are laid out once for their order; for each zoom, `places` then keeps those that have
 * room, and `shownNames` those whose names fit. Both use map positions without the offset of the
 * view, so a drag needs neither anew. A selection goes to the front of the ranking for both.
 * Clicks, arrow keys and focus all look into `places`, so they reach only memories that are drawn.
 */
import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useCallback,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { MemoryEdge, MemoryNode } from '@/advisor/memory/graph/memoryGraph';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { MinusIcon, PlusIcon } from '@/ui/icons';
import { layoutMemoryGraph, type MapPoint } from './layoutMemoryGraph';
import { MapGround } from './MapGround';
import { MemoryGraphNode } from './MemoryGraphNode';
import { clearOfMarks, placesWithRoom, wordsOfMarks } from './mapMarks';
import { memoryAt, memoryTowards } from './nearestMemory';
import { nameBox, placeNames } from './placeNames';
import {
  isNarrowed,
  linkedTo,
  type MemoryFilter,
  memoryLinks,
  namedMemories,
} from './shownMemories';
import { type MapFocus, useMapView } from './useMapView';

interface MemoryGraphCanvasProps {
  /** Those on the map, what matters most first. */
  memories: readonly MemoryNode[];
  /** How many there would be. */
  found: number;
  edges: readonly MemoryEdge[];
  /**
   * Should stay the same function between renders, since a new one has all names placed again.
   */
  labelOf: (node: MemoryNode) => string;
  filter: MemoryFilter;
  /**
   * Has to be the very object from `memories`, as it is compared by identity.
   */
  selected: MemoryNode | null;
  focus: MapFocus | null;
  /** Selects a memory, or takes that back. */
  onToggle: (node: MemoryNode) => void;
  /** More buttons beside those that zoom. */
  controls?: ReactNode;
}

export function MemoryGraphCanvas(props: MemoryGraphCanvasProps) {
  const { memories, found, edges, labelOf, filter, selected, focus, onToggle, controls } = props;
  // Names stand to the left of their memories in Persian, otherwise to the right.
  const nameSide = useLanguage() === 'fa' ? -1 : 1;
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const isNarrow = isNarrowed(filter);
  const named = useMemo(() => namedMemories(memories, isNarrow), [memories, isNarrow]);
  // The key of the layout: ids in their order, with a star for those that carry a name, as in “a*”
  // and “b” on two lines. Places are computed anew when a memory comes, goes, changes rank, or
  // gains or loses its name, but not when only edges change.
  const order = memories.map(({ id }) => id + (named.has(id) ? '*' : '')).join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new graph with the same memories keeps their places
  const layout = useMemo(() => layoutMemoryGraph(memories, named), [order]);
  const links = useMemo(() => memoryLinks(memories, edges), [memories, edges]);
  const linked = useMemo(() => selected && linkedTo(selected.id, links), [selected, links]);
  const { stage, view, size, whole, zoomBy, reveal } = useMapView({
    layout,
    question: `${filter.kind} ${filter.search}`,
    focus,
    nameSide,
  });
  const { zoom } = view;

  // What belongs to the chosen memory comes first, where there is no room for all.
  const byRank = useMemo(() => {
    if (selected === null || linked === null) return memories;
    const belongs = memories.filter(({ id }) => linked.has(id));
    // The set keeps the first occurrence of each: with a, b, c, d, where c is selected and linked
    // to a, the order becomes c, a, b, d.
    return [...new Set([selected, ...belongs, ...memories])];
  }, [memories, selected, linked]);
  const places = useMemo(() => {
    const ids = byRank.map(({ id }) => id);
    return placesWithRoom(ids, clearOfMarks(layout, zoom), zoom);
  }, [layout, zoom, byRank]);
  // In the order of `memories`, not of rank, so that a selection does not reorder the buttons on
  // the page.
  const visible = useMemo(() => memories.filter(({ id }) => places.has(id)), [memories, places]);

  const shownNames = useMemo(() => {
    const wanted = byRank.flatMap((node) => {
      const place = places.get(node.id);
      // With a selection, only it and its neighbours ask for a name; otherwise those in `named`
      // do.
      const isWanted = linked ? node === selected || linked.has(node.id) : named.has(node.id);
      if (place === undefined || !isWanted) return [];
      return { id: node.id, name: labelOf(node), at: { x: place.x * zoom, y: place.y * zoom } };
    });
    // Only while the whole map is in view, or from further away, must names keep within the sides
    // of the stage. With `whole.x` -400, zoom 0.5 and a width of 600, they lie at -200 and 400.
    // Closer in there is no such limit. These are not the `edges` of the props.
    const edges =
      whole !== null && zoom <= whole.zoom
        ? { left: whole.x * zoom, right: whole.x * zoom + size.width }
        : null;
    return placeNames(wanted, wordsOfMarks(layout.hubs, zoom), nameSide, edges);
  }, [layout, places, zoom, whole, size, nameSide, byRank, named, linked, selected, labelOf]);

  /** The name of the chosen one moves to the other side, if it can be read only there. */
  function isNamedLeft(node: MemoryNode, { x, y }: MapPoint): boolean {
    const isLeft = nameSide === -1;
    if (node !== selected) return isLeft;
    // Here the offset of the view counts, because the question is what can be seen on the stage
    // right now.
    const at = { x: (x - view.x) * zoom, y: (y - view.y) * zoom };
    const fits = (side: 1 | -1) => {
      const { left, right } = nameBox({ name: labelOf(node), at }, side);
      return left >= 0 && right <= size.width;
    };
    // The usual side stays if the name fits there, or if it fits on neither; it changes only when
    // the other side alone has room. On a stage 600 wide, a name that would end at 640 on the
    // right goes left if it begins at 0 or later there.
    return fits(nameSide) || !fits(isLeft ? 1 : -1) ? isLeft : !isLeft;
  }

  // One of them is reached by Tab, the others from there by the arrow keys.
  const [lastFocused, setLastFocused] = useState<string | null>(null);
  const isOnMap = (id: string | null | undefined) => id != null && places.has(id);
  // The memory focused last comes first, then the selected one, then the first that is drawn. One
  // that has lost its place after a zoom or a filter is passed over, so Tab still finds a way in.
  const tabStop = [lastFocused, selected?.id].find(isOnMap) ?? visible[0]?.id;

  function walk(event: KeyboardEvent<HTMLElement>) {
    // The tab stop is also where the focus is, since the stage records each memory that receives
    // it.
    const from = tabStop === undefined ? undefined : places.get(tabStop);
    const next = from && memoryTowards(places, from, event.key);
    // A key that leads to no memory keeps its usual effect.
    if (!next) return;
    event.preventDefault();
    // The id stands inside a quoted selector, where a quote or backslash in it would break the
    // query if it were not escaped.
    const button = event.currentTarget.querySelector<HTMLElement>(
      `[data-memory="${CSS.escape(next)}"]`,
    );
    // The browser must not scroll the stage itself; the focus handler brings the place into view
    // through `reveal`.
    button?.focus({ preventScroll: true });
  }

  function press(event: MouseEvent, node: MemoryNode) {
    let meant: string | null = null;
    // `detail` is 0 when a click comes from the keyboard. It then has no useful position, and the
    // memory of the button itself counts.
    if (event.detail > 0 && stage.current !== null) {
      const { left, top } = stage.current.getBoundingClientRect();
      // Back from pixels to the map: 300 pixels from the left edge, with zoom 2 and a view
      // beginning at 50, is 200.
      const x = (event.clientX - left) / zoom + view.x;
      const y = (event.clientY - top) / zoom + view.y;
      meant = memoryAt(places, { x, y }, zoom);
    }
    // What `memoryAt` finds goes before the button that was hit; if it finds nothing, that
    // button's memory is taken.
    onToggle(memories.find(({ id }) => id === meant) ?? node);
  }
  // `onPress` is made only once and would otherwise go on using the view, the zoom and the places
  // of the first render.
  const latestPress = useRef(press);
  // Without a list of dependencies it runs after every render, and before the browser paints, so a
  // click on what is shown meets the matching `press`.
  useLayoutEffect(() => {
    latestPress.current = press;
  });
  // Always the same function: the memories are not drawn anew while the map is dragged.
  const onPress = useCallback<typeof press>((...pressed) => latestPress.current(...pressed), []);

  return (
    <div className="memory-canvas">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields */}
      <div
        ref={stage}
        role="group"
        className="memory-stage"
        aria-label={memories.length > 0 ? translate('Interactive memory network') : undefined}
        hidden={memories.length === 0}
        onKeyDown={walk}
        onFocus={({ target }) => {
          // Focus events rise from the buttons inside; a target without a memory's id, or with one
          // that has no place, is ignored.
          const id = target.dataset.memory;
          const place = id === undefined ? undefined : places.get(id);
          if (id === undefined || place === undefined) return;
          setLastFocused(id);
          reveal(place);
        }}
      >
        {whole !== null && (
          <>
            <MapGround
              view={view}
              memories={memories}
              places={places}
              hubs={layout.hubs}
              links={links}
              selected={selected}
            />
            <div
              className="memory-dots"
              style={{ translate: `${-view.x * zoom}px ${-view.y * zoom}px` }}
            >
              {visible.map((node) => {
                // Each wrapper is placed by zoom alone, and the drag is in the `translate` of
                // their common parent, so dragging moves one element instead of all.
                const place = places.get(node.id);
                if (place === undefined) return null;
                const isSelected = node === selected;
                return (
                  <div key={node.id} style={{ left: place.x * zoom, top: place.y * zoom }}>
                    <MemoryGraphNode
                      node={node}
                      label={labelOf(node)}
                      isSelected={isSelected}
                      isFar={linked !== null && !isSelected && !linked.has(node.id)}
                      isNamed={isSelected || shownNames.has(node.id)}
                      isNamedLeft={isNamedLeft(node, place)}
                      isTabStop={node.id === tabStop}
                      onPress={onPress}
                    />
                  </div>
                );
              })}
            </div>
          </>
        )}
      </div>
      {memories.length === 0 ? (
        <p className="memory-none">{translate('No memories match this filter.')}</p>
      ) : (
        <p className="memory-count">
          {found > memories.length
            ? translate('{0} of {1} memories · search to focus', [memories.length, found])
            : translate(plural(memories.length, '{0} connected memory', '{0} connected memories'), [
                memories.length,
              ])}
        </p>
      )}
      {memories.length > 0 && !isSimple && (
        <p className="memory-hint">
          {translate('Select a memory to reveal its sources · Drag to move · Scroll to zoom')}
        </p>
      )}
      <div className="memory-controls">
        <IconButton label={translate('Zoom in')} onClick={() => zoomBy(1.2)}>
          <PlusIcon />
        </IconButton>
        <IconButton label={translate('Zoom out')} onClick={() => zoomBy(0.83)}>
          <MinusIcon />
        </IconButton>
        {controls}
      </div>
    </div>
  );
}
