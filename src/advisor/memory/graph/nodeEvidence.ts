import type { MemoryEvidence, MemoryGraph } from './memoryGraph';

/** A graph never changes once it is built, so this is made once for each. */
const evidenceIndex = new WeakMap<MemoryGraph, ReadonlyMap<string, MemoryEvidence>>();

export function evidenceById(graph: MemoryGraph): ReadonlyMap<string, MemoryEvidence> {
  let index = evidenceIndex.get(graph);
  if (index === undefined) {
    index = new Map(graph.evidence.map((item) => [item.id, item]));
    evidenceIndex.set(graph, index);
  }
  return index;
}

/** What a node was found in, the latest first, and only from sources that may be read now. */
export function nodeEvidence(
  graph: MemoryGraph,
  nodeId: string,
  permittedDialogIds: readonly number[],
  limit = 6,
  permittedBoardIds: readonly string[] = [],
): MemoryEvidence[] {
  const node = graph.nodes.find(({ id }) => id === nodeId);
  if (node === undefined || limit <= 0) return [];
  const evidence = evidenceById(graph);
  const isPermitted = ({ boardId, dialogId }: MemoryEvidence) =>
    boardId === undefined
      ? dialogId === null || permittedDialogIds.includes(dialogId)
      : permittedBoardIds.includes(boardId);
  return node.evidenceIds
    .flatMap((id) => evidence.get(id) ?? [])
    .filter(isPermitted)
    .slice(-limit)
    .reverse();
}
