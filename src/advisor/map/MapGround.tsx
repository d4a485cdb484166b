/*
 * Draws the SVG layer beneath the memories. The lines are in map coordinates inside one group that
 * is scaled and shifted as a whole, and they are memoised, so a drag changes only that group's
 * transform. Hubs and core stand outside it and are placed in pixels, so their text does not grow
 * with the zoom. Throughout, a hub's point is found by its index in `memoryHubs`.
 */
import { memo } from 'react';
import type { MemoryNode } from '@/advisor/memory/graph/memoryGraph';
import {
  hubOfKind,
  kindTraits,
  type MemoryHubId,
  memoryHubs,
} from '@/advisor/memory/graph/nodeKinds';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { type MapPoint, mapCentre } from './layoutMemoryGraph';
import { coreRadius, hubNameSide, hubRadius } from './mapMarks';
import type { MapView } from './mapView';
import type { MemoryLink } from './shownMemories';

/**
 * Without a selection the first 75 links are drawn. With one, the links are filtered before they
 * are cut, so a link at place 200 still shows if it touches the chosen memory.
 */
const MOST_LINKS = 75;
const MOST_LINKS_OF_ONE = 100;

const hubNames: Readonly<Record<MemoryHubId, string>> = {
  actions: text('ACTIONS'),
  ideas: text('IDEAS'),
  sources: text('SOURCES'),
};

interface GroundProps {
  memories: readonly MemoryNode[];
  /**
   * In map coordinates. A memory without an entry gets no branch, and a link needs an entry for
   * both ends.
   */
  places: ReadonlyMap<string, MapPoint>;
  /** In the order of `memoryHubs`. */
  hubs: readonly MapPoint[];
  links: readonly MemoryLink[];
  /**
   * Compared by identity, so it has to be the same object as in `memories`, not a copy.
   */
  selected: MemoryNode | null;
}

/**
 * A quadratic curve whose control point lies `rise` above the middle, as y grows downwards. From
 * (0, 0) to (100, 0) with a rise of 28 that point is (50, -28), and the line itself peaks at 14.
 */
const curve = (from: MapPoint, to: MapPoint, rise: number) =>
  `M${from.x} ${from.y}Q${(from.x + to.x) / 2} ${(from.y + to.y) / 2 - rise} ${to.x} ${to.y}`;

/**
 * A selection fades the other branches below their usual strength, so that its own stands out.
 */
function branchOpacity(node: MemoryNode, selected: MemoryNode | null): number {
  if (selected === null) return 0.32;
  return node === selected ? 0.9 : 0.1;
}

/** All that only joins places. It grows with the map, its lines do not. */
const MapLines = memo(function MapLines(props: GroundProps) {
  const { memories, places, hubs, links, selected } = props;
  const drawn =
    selected === null
      ? links.slice(0, MOST_LINKS)
      : links
          .filter(({ from, to }) => from === selected.id || to === selected.id)
          .slice(0, MOST_LINKS_OF_ONE);
  return (
    <>
      {memoryHubs.map(({ id, color }, index) => {
        // The cast holds only as long as `hubs` has a point for each entry of `memoryHubs`.
        const hub = hubs[index] as MapPoint;
        // Counts all memories of the hub, also those without a place. The ring grows with the
        // square root: 190 when there are none, 190 + 16 × 5 = 270 for 25.
        const count = memories.filter(({ kind }) => hubOfKind(kind) === id).length;
        return (
          <g key={id} stroke={color}>
            <circle
              className="memory-ring"
              cx={hub.x}
              cy={hub.y}
              r={190 + 16 * Math.sqrt(count)}
              fill={color}
            />
            <path className="memory-spoke" d={curve(mapCentre, hub, 45)} />
          </g>
        );
      })}
      {memories.map((node) => {
        const place = places.get(node.id);
        // A kind without a hub gives index -1 and so undefined, which the next line catches
        // together with a missing place.
        const hub = hubs[memoryHubs.findIndex(({ id }) => id === hubOfKind(node.kind))];
        if (place === undefined || hub === undefined) return null;
        return (
          <path
            key={node.id}
            d={curve(hub, place, 18)}
            stroke={kindTraits[node.kind].color}
            strokeWidth={node === selected ? 2.5 : 1.25}
            strokeOpacity={branchOpacity(node, selected)}
          />
        );
      })}
      {drawn.map(({ from, to }) => {
        // If either end has no place, the expression below ends in undefined and nothing is drawn.
        const start = places.get(from);
        const end = places.get(to);
        return (
          start &&
          end && (
            <path
              key={`${from}|${to}`}
              className="memory-link"
              data-chosen={selected !== null || undefined}
              d={curve(start, end, 28)}
            />
          )
        );
      })}
    </>
  );
});

/** What lies under the memories: their hubs, what joins them, and the core. */
export function MapGround({ view, ...ground }: GroundProps & { view: MapView }) {
  useLanguage();
  const { memories, hubs } = ground;
  const { x, y, zoom } = view;
  // From the map to pixels of the stage, moving without scaling: with zoom 2 and a view that
  // begins at x 100, a place at x 150 lands at 100.
  const at = (place: MapPoint) => `translate(${(place.x - x) * zoom} ${(place.y - y) * zoom})`;
  // These groups are not scaled, so the radii are worked out for the zoom here. The hub's radius
  // also sets the distance of its name, below or above the circle.
  const core = coreRadius(zoom);
  const hub = hubRadius(zoom);
  return (
    <svg className="memory-ground" aria-hidden="true">
      <g className="memory-lines" transform={`scale(${zoom}) translate(${-x} ${-y})`}>
        <MapLines {...ground} />
      </g>
      {memoryHubs.map(({ id, color }, index) => (
        <g key={id} transform={at(hubs[index] as MapPoint)}>
          <circle className="memory-hub" r={hub} stroke={color} />
          <text className="memory-hub-count" y="5">
            {formatNumber(memories.filter(({ kind }) => hubOfKind(kind) === id).length)}
          </text>
          <text
            className="memory-hub-name"
            y={hubNameSide(hubs[index] as MapPoint) > 0 ? hub + 17 : -hub - 8}
          >
            {translate(hubNames[id])}
          </text>
        </g>
      ))}
      <g transform={at(mapCentre)}>
        <circle className="memory-core-glow" r={core * 1.7} />
        <circle className="memory-core" r={core} />
        <text className="memory-core-name" y="-1">
          OSMIRE
        </text>
        <text className="memory-core-word" y="14">
          {translate('MEMORY')}
        </text>
      </g>
    </svg>
  );
}
