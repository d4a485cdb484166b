import type { MemoryEdge, MemoryNode } from '@/advisor/memory/graph/memoryGraph';
import {
  hubOfKind,
  kindTraits,
  type MemoryNodeKind,
  memoryHubs,
} from '@/advisor/memory/graph/nodeKinds';
import { searchFor } from '@/lib/searchText';

export interface MemoryFilter {
  kind: MemoryNodeKind | 'all';
  search: string;
}

const MOST_SHOWN = 220;
const MOST_NAMED = 40;
const MOST_NAMED_OF_HUB = 10;
const EVIDENCE_LOOKED_AT = 40;
const LINKS_OF_EVIDENCE = 4;

const score = ({ kind, weight }: MemoryNode) => kindTraits[kind].rank + Math.min(weight, 12) / 4;

export const isNarrowed = ({ kind, search }: MemoryFilter): boolean =>
  kind !== 'all' || search.trim() !== '';

/** What matters most comes first. Single messages are only found by their own kind: there are too many. */
export function findMemories(
  nodes: readonly MemoryNode[],
  labelOf: (node: MemoryNode) => string,
  { kind, search }: MemoryFilter,
): MemoryNode[] {
  const isWanted = searchFor(search.trim());
  return nodes
    .filter((node) => (kind === 'all' ? node.kind !== 'message' : node.kind === kind))
    .filter((node) => isWanted(node.label) || isWanted(labelOf(node)))
    .sort((a, b) => score(b) - score(a));
}

/** As many as a map can hold. The chosen one is always among them. */
export function shownMemories(
  found: readonly MemoryNode[],
  selected: MemoryNode | null,
): MemoryNode[] {
  const shown = found.slice(0, MOST_SHOWN);
  if (selected === null || shown.includes(selected)) return shown;
  return [...shown.slice(0, MOST_SHOWN - 1), selected];
}

/** Those that bear their names while nothing is chosen, if there is room. */
export function namedMemories(shown: readonly MemoryNode[], isNarrow: boolean): Set<string> {
  const named = isNarrow
    ? shown.slice(0, MOST_NAMED)
    : memoryHubs.flatMap(({ id }) =>
        shown.filter(({ kind }) => hubOfKind(kind) === id).slice(0, MOST_NAMED_OF_HUB),
      );
  return new Set(named.map(({ id }) => id));
}

export interface MemoryLink {
  from: string;
  to: string;
}

/** One link for each pair: what the graph joins, then what the same sources speak of. */
export function memoryLinks(
  shown: readonly MemoryNode[],
  edges: readonly MemoryEdge[],
): MemoryLink[] {
  const ids = new Set(shown.map(({ id }) => id));
  const links = new Map<string, MemoryLink>();
  const join = (from: string, to: string) => {
    const pair = from < to ? `${from}|${to}` : `${to}|${from}`;
    if (!links.has(pair)) links.set(pair, { from, to });
  };
  for (const { from, to } of edges) {
    if (ids.has(from) && ids.has(to)) join(from, to);
  }
  const bySource = new Map<string, string[]>();
  for (const { id, evidenceIds } of shown) {
    for (const source of evidenceIds.slice(0, EVIDENCE_LOOKED_AT)) {
      const speakers = bySource.get(source);
      if (speakers === undefined) bySource.set(source, [id]);
      else speakers.push(id);
    }
  }
  for (const [first, ...others] of bySource.values()) {
    for (const other of others.slice(0, LINKS_OF_EVIDENCE)) join(first as string, other);
  }
  return [...links.values()];
}

/** All that a link joins to one node. */
export function linkedTo(id: string, links: readonly MemoryLink[]): Set<string> {
  return new Set(
    links.flatMap(({ from, to }) => {
      if (from === id) return to;
      return to === id ? from : [];
    }),
  );
}
