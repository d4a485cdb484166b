/*
 * Draws the edges of a workflow as SVG paths behind one label for screen readers. ConnectionLines
 * looks up both ends of an edge through placeOf and hands the bare coordinates to Connection,
 * which gets its path and label position from connectionLine.
 */
import { memo } from 'react';
import type { WorkflowBranch, WorkflowEdge } from '@/contract/botWorkflow';
import { translate, useLanguage } from '@/i18n/translate';
import { connectionLine, type Point } from './geometry';

/**
 * One arrowhead is defined per entry, so a branch missing here would leave its lines without one.
 */
const branches: readonly WorkflowBranch[] = ['next', 'true', 'false'];

interface ConnectionProps {
  branch: WorkflowBranch;
  fromX: number;
  fromY: number;
  toX: number;
  toY: number;
}

/**
 * Takes four numbers instead of two points: memo compares props by identity, and the canvas builds
 * new point objects on each render.
 */
const Connection = memo(function Connection(props: ConnectionProps) {
  const { branch, fromX, fromY, toX, toY } = props;
  useLanguage();
  const { path, label } = connectionLine(branch, { x: fromX, y: fromY }, { x: toX, y: toY });
  // The marker id must match the one built in the defs below, for example arrow-true.
  return (
    <g data-branch={branch}>
      <path d={path} markerEnd={`url(#arrow-${branch})`} />
      {branch !== 'next' && (
        <text x={label.x} y={label.y}>
          {branch === 'true' ? translate('Yes') : translate('No')}
        </text>
      )}
    </g>
  );
});

interface ConnectionLinesProps {
  edges: readonly WorkflowEdge[];
  placeOf: (id: string) => Point | undefined;
}

export function ConnectionLines({ edges, placeOf }: ConnectionLinesProps) {
  useLanguage();
  return (
    <svg className="connections" role="img" aria-label={translate('Workflow connections')}>
      <defs>
        {branches.map((branch) => (
          <marker
            key={branch}
            id={`arrow-${branch}`}
            data-branch={branch}
            viewBox="0 0 10 10"
            // Its tip stands before the port.
            refX="15"
            refY="5"
            markerWidth="13"
            markerHeight="13"
            markerUnits="userSpaceOnUse"
            orient="auto"
          >
            <path d="M2 1l6 4-6 4" />
          </marker>
        ))}
      </defs>
      {edges.map(({ from, to, branch }, place) => {
        // An edge whose start or end has no known place is skipped.
        const start = placeOf(from);
        const end = placeOf(to);
        if (start === undefined || end === undefined) return null;
        return (
          <Connection
            // An imported workflow may hold the same connection twice.
            // biome-ignore lint/suspicious/noArrayIndexKey: see above
            key={`${from} ${branch} ${to} ${place}`}
            branch={branch}
            fromX={start.x}
            fromY={start.y}
            toX={end.x}
            toY={end.y}
          />
        );
      })}
    </svg>
  );
}
