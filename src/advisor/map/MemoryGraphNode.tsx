import { type CSSProperties, type MouseEvent, memo } from 'react';
import type { MemoryNode } from '@/advisor/memory/graph/memoryGraph';
import { kindTraits } from '@/advisor/memory/graph/nodeKinds';

interface MemoryGraphNodeProps {
  node: MemoryNode;
  label: string;
  isSelected: boolean;
  /** Another one is chosen, and nothing joins the two. */
  isFar: boolean;
  isNamed: boolean;
  /** Its name stands to the left. */
  isNamedLeft: boolean;
  isTabStop: boolean;
  onPress: (event: MouseEvent, node: MemoryNode) => void;
}

function radius({ weight }: MemoryNode, isSelected: boolean): number {
  if (isSelected) return 12;
  return weight > 5 ? 10 : 8;
}

/** Says nothing of its place: zooming moves all of them, and draws none anew. */
export const MemoryGraphNode = memo(function MemoryGraphNode(props: MemoryGraphNodeProps) {
  const { node, label, isSelected, isFar, isNamed, isNamedLeft, isTabStop, onPress } = props;
  const { name, color } = kindTraits[node.kind];
  const style = { '--k': color, '--r': `${radius(node, isSelected)}px` };
  return (
    <button
      type="button"
      className="memory"
      style={style as CSSProperties}
      data-memory={node.id}
      data-far={isFar || undefined}
      data-named={isNamed || undefined}
      data-left={isNamedLeft || undefined}
      aria-pressed={isSelected}
      // The kind keeps its English name in every language.
      aria-label={`${name}: ${label}`}
      title={label}
      tabIndex={isTabStop ? 0 : -1}
      onClick={(event) => onPress(event, node)}
    >
      <span dir="auto" aria-hidden="true">
        {label}
      </span>
    </button>
  );
});
