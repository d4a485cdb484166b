import { cutText } from '@/lib/texts';
import type {
  MemoryCoverage,
  MemoryEdge,
  MemoryEvidence,
  MemoryGraph,
  MemoryNode,
} from './memoryGraph';
import type { MemoryNodeKind } from './nodeKinds';
import { collapse } from './nodeLabels';
import { findMentions, type Mention } from './recognisers';

/** Where a node was found. */
export interface Source {
  evidenceId?: string | undefined;
  dialogId?: number | null | undefined;
}

const MESSAGE_LABEL = 100;
const USUAL_LABEL = 80;

/** So many ids, and as many relations, fit into one exact number. */
const MOST_IDS = 2 ** 23;
const MOST_RELATIONS = 2 ** 6;

/**
 * A graph while it is being built. Nodes, edges and evidence keep the order in which they first came up. Thousands of
 * messages make 80,000 edges: here it counts how things are found again.
 */
export class GraphDraft {
  private readonly nodes = new Map<string, MemoryNode>();
  private readonly edges: MemoryEdge[] = [];
  private readonly joined = new Set<number>();
  private readonly evidence = new Map<string, MemoryEvidence>();
  private newestEvidence = '';
  /** By kind and text: the same names come again and again. */
  private readonly keys = new Map<MemoryNodeKind, Map<string, string>>();
  private readonly numbers = new Map<string, number>();
  private readonly relations = new Map<string, number>();

  quote(item: MemoryEvidence): string {
    if (!this.evidence.has(item.id)) this.newestEvidence = item.id;
    this.evidence.set(item.id, this.evidence.get(item.id) ?? item);
    return item.id;
  }

  private keyOf(kind: MemoryNodeKind, text: string): string {
    let keys = this.keys.get(kind);
    if (keys === undefined) {
      keys = new Map();
      this.keys.set(kind, keys);
    }
    let key = keys.get(text);
    if (key === undefined) {
      const label = labelOf(kind, text);
      key = label && `${kind}:${label.normalize('NFKC').toLowerCase()}`;
      keys.set(text, key);
    }
    return key;
  }

  /** Makes a node, or counts another time that it came up. Gives its id; empty for a blank text. */
  node(
    kind: MemoryNodeKind,
    text: string,
    { evidenceId, dialogId }: Source = {},
    explicitId?: string,
  ): string {
    const id = explicitId ?? this.keyOf(kind, text);
    let node = this.nodes.get(id);
    if (node === undefined) {
      const label = id && labelOf(kind, text);
      if (label === '') return '';
      node = { id, kind, label, evidenceIds: [], dialogIds: [], weight: 0 };
      this.nodes.set(id, node);
    }
    if (evidenceId !== undefined) this.addEvidence(node.evidenceIds, evidenceId);
    if (typeof dialogId === 'number' && !node.dialogIds.includes(dialogId)) {
      node.dialogIds.push(dialogId);
    }
    node.weight += 1;
    return id;
  }

  private addEvidence(known: string[], id: string): void {
    if (known.at(-1) === id) return;
    // The newest one can only stand at the end.
    if (id === this.newestEvidence || !known.includes(id)) known.push(id);
  }

  edge(from: string, to: string, relation: string): void {
    if (from === '' || to === '' || from === to) return;
    const ends = numberOf(this.numbers, from) * MOST_IDS + numberOf(this.numbers, to);
    const key = ends * MOST_RELATIONS + numberOf(this.relations, relation);
    if (this.joined.has(key)) return;
    this.joined.add(key);
    this.edges.push({ from, to, relation });
  }

  /** The same where one end is new, and nothing can have joined both yet. Most edges are like that. */
  edgeOfNew(from: string, to: string, relation: string): void {
    if (from !== '' && to !== '') this.edges.push({ from, to, relation });
  }

  /** Joins a node to all that its text names. Gives the ids of those, each once. */
  linkMentionedEntities(text: string, from: string, source: Source): string[] {
    return this.linkMentions(findMentions(text), from, source);
  }

  /** `isNew` when nothing has joined `from` yet. */
  linkMentions(
    mentions: readonly Mention[],
    from: string,
    source: Source,
    isNew = false,
  ): string[] {
    const found: string[] = [];
    for (const { kind, name, relation } of mentions) {
      const id = this.node(kind, name, source);
      if (id === '' || found.includes(id)) continue;
      found.push(id);
      if (isNew) this.edgeOfNew(from, id, relation);
      else this.edge(from, id, relation);
    }
    return found;
  }

  finish(coverage: MemoryCoverage): MemoryGraph {
    const { nodes, edges, evidence } = this;
    return {
      nodes: [...nodes.values()],
      edges,
      evidence: [...evidence.values()],
      coverage,
    };
  }
}

const labelOf = (kind: MemoryNodeKind, text: string) =>
  cutText(collapse(text), kind === 'message' ? MESSAGE_LABEL : USUAL_LABEL);

function numberOf(numbers: Map<string, number>, name: string): number {
  let number = numbers.get(name);
  if (number === undefined) {
    number = numbers.size;
    numbers.set(name, number);
  }
  return number;
}
