import { cutText } from '@/lib/texts';
import type { MemoryCoverage, MemoryEdge, MemoryEvidence, MemoryGraph } from './memoryGraph';
import type { MemoryNodeKind } from './nodeKinds';
import { collapse } from './nodeLabels';
import { findMentions, type Mention } from './recognisers';

interface DraftNode {
  kind: MemoryNodeKind;
  label: string;
  evidenceIds: Set<string>;
  dialogIds: Set<number>;
  weight: number;
}

/** Where a node was found. */
export interface Source {
  evidenceId?: string | undefined;
  dialogId?: number | null | undefined;
}

const MESSAGE_LABEL = 100;
const USUAL_LABEL = 80;

/** A graph while it is being built. Nodes, edges and evidence keep the order in which they first came up. */
export class GraphDraft {
  private readonly nodes = new Map<string, DraftNode>();
  private readonly edges = new Map<string, MemoryEdge>();
  private readonly evidence = new Map<string, MemoryEvidence>();

  quote(item: MemoryEvidence): string {
    if (!this.evidence.has(item.id)) this.evidence.set(item.id, item);
    return item.id;
  }

  /** Makes a node, or counts another time that it came up. Gives its id; empty for a blank text. */
  node(kind: MemoryNodeKind, text: string, source: Source = {}, explicitId?: string): string {
    const known = explicitId === undefined ? undefined : this.nodes.get(explicitId);
    const length = kind === 'message' ? MESSAGE_LABEL : USUAL_LABEL;
    const label = known?.label ?? cutText(collapse(text), length);
    if (label === '') return '';
    const id = explicitId ?? `${kind}:${label.normalize('NFKC').toLocaleLowerCase()}`;
    let node = known ?? this.nodes.get(id);
    if (node === undefined) {
      node = { kind, label, evidenceIds: new Set(), dialogIds: new Set(), weight: 0 };
      this.nodes.set(id, node);
    }
    if (source.evidenceId !== undefined) node.evidenceIds.add(source.evidenceId);
    if (typeof source.dialogId === 'number') node.dialogIds.add(source.dialogId);
    node.weight += 1;
    return id;
  }

  edge(from: string, to: string, relation: string): void {
    if (from === '' || to === '' || from === to) return;
    const key = `${from}\n${to}\n${relation}`;
    if (!this.edges.has(key)) this.edges.set(key, { from, to, relation });
  }

  /** Joins a node to all that its text names. Gives the ids of those, each once. */
  linkMentionedEntities(text: string, from: string, source: Source): string[] {
    return this.linkMentions(findMentions(text), from, source);
  }

  linkMentions(mentions: readonly Mention[], from: string, source: Source): string[] {
    const found = new Set<string>();
    for (const { kind, name, relation } of mentions) {
      const id = this.node(kind, name, source);
      if (id === '' || found.has(id)) continue;
      found.add(id);
      this.edge(from, id, relation);
    }
    return [...found];
  }

  *finish(coverage: MemoryCoverage): Generator<void, MemoryGraph> {
    const nodes = [];
    for (const [id, { kind, label, evidenceIds, dialogIds, weight }] of this.nodes) {
      nodes.push({
        id,
        kind,
        label,
        evidenceIds: [...evidenceIds],
        dialogIds: [...dialogIds],
        weight,
      });
      yield;
    }
    const edges = [...this.edges.values()];
    yield;
    return { nodes, edges, evidence: [...this.evidence.values()], coverage };
  }
}
