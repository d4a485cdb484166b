/*
 * Draws memories as a plain list of buttons, each with the colour of its kind and its label, and
 * hands the pressed one to onFocus.
 */
import type { CSSProperties } from 'react';
import type { MemoryNode } from '@/advisor/memory/graph/memoryGraph';
import { kindTraits } from '@/advisor/memory/graph/nodeKinds';

interface MemoryListProps {
  memories: readonly MemoryNode[];
  labelOf: (node: MemoryNode) => string;
  /** Shows a memory on the map. */
  onFocus: (node: MemoryNode) => void;
}

/**
 * The node ids serve as keys, so a memory may appear only once in the list.
 */
export function MemoryList({ memories, labelOf, onFocus }: MemoryListProps) {
  return (
    <ul className="memory-list">
      {memories.map((node) => (
        <li key={node.id}>
          <button type="button" onClick={() => onFocus(node)}>
            <i
              className="memory-mark"
              style={{ '--k': kindTraits[node.kind].color } as CSSProperties}
            />
            <span dir="auto">{labelOf(node)}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
