import { LARGEST_POSITION, placeOfStep } from '@/bots/workflow/graph';
import type { WorkflowBranch, WorkflowDefinition, WorkflowStep } from '@/contract/botWorkflow';

const CARD_WIDTH = 250;
const CARD_HEIGHT = 132;
export const LEAST_ZOOM = 0.4;
export const MOST_ZOOM = 1.5;

/** Where an output leaves the side of its card; inputs are in the middle. */
export const portTop: Readonly<Record<WorkflowBranch, number>> = { next: 66, true: 46, false: 94 };
export const INPUT_TOP = 66;

export interface Point {
  x: number;
  y: number;
}

/** Depth first from the triggers, so that the workflow can be read from top to bottom. */
export function orderSteps({ nodes, edges }: WorkflowDefinition): WorkflowStep[] {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const ordered = new Set<WorkflowStep>();
  const visit = (id: string) => {
    const step = byId.get(id);
    if (step === undefined || ordered.has(step)) return;
    ordered.add(step);
    for (const { from, to } of edges) if (from === id) visit(to);
  };
  for (const { id, type } of nodes) if (type === 'trigger') visit(id);
  for (const { id } of nodes) visit(id);
  return [...ordered];
}

/** For `createStep`: the first place after these steps that no card covers. */
export function freeCount(nodes: readonly WorkflowStep[]): number {
  const isCovered = ({ x, y }: Point) =>
    nodes.some(
      ({ position }) =>
        Math.abs(position.x - x) < CARD_WIDTH && Math.abs(position.y - y) < CARD_HEIGHT,
    );
  let count = nodes.length;
  while (isCovered(placeOfStep(count))) count += 1;
  return count;
}

const clamp = (value: number) => Math.min(LARGEST_POSITION, Math.max(0, value));

export const movedBy = ({ x, y }: Point, dx: number, dy: number): Point => ({
  x: clamp(x + dx),
  y: clamp(y + dy),
});

/** How large the ground has to be for all steps, with room to add more. */
export const worldSize = (places: readonly Point[]) => ({
  width: Math.max(700, ...places.map(({ x }) => x + 360)),
  height: Math.max(550, ...places.map(({ y }) => y + 230)),
});

interface Line {
  path: string;
  /** The middle of its words. */
  label: Point;
}

/** From an output to an input, for steps at these places. */
export function connectionLine(branch: WorkflowBranch, from: Point, to: Point): Line {
  const start = { x: from.x + CARD_WIDTH, y: from.y + portTop[branch] };
  const end = { x: to.x, y: to.y + INPUT_TOP };
  const bend = Math.max(55, Math.abs(end.x - start.x) / 2);
  return {
    path: `M${start.x} ${start.y}C${start.x + bend} ${start.y} ${end.x - bend} ${end.y} ${end.x} ${end.y}`,
    label: { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 - 12 },
  };
}

export interface Frame {
  zoom: number;
  /** Added to every place when it is drawn; never stored. */
  shift: Point;
  /** Where the area has to be scrolled to. */
  scroll?: Point;
}

interface Area {
  width: number;
  height: number;
}

/** What the cards cover. */
function extentOf(nodes: readonly WorkflowStep[]) {
  const xs = nodes.map(({ position }) => position.x);
  const ys = nodes.map(({ position }) => position.y);
  const x = Math.min(...xs);
  const y = Math.min(...ys);
  const width = Math.max(...xs) + CARD_WIDTH - x;
  return { x, y, width, height: Math.max(...ys) + CARD_HEIGHT - y };
}

/** Puts a workflow that leaves room into the middle. */
const shiftFor = (extent: ReturnType<typeof extentOf>, area: Area, zoom: number): Point => ({
  x: Math.max(0, (area.width / zoom - extent.width) / 2 - extent.x),
  y: Math.max(0, (area.height / zoom - extent.height) / 2 - extent.y),
});

/** Shows the whole workflow in an area of this size, if there is one and it has a size. */
export function fitWorkflow({ nodes }: WorkflowDefinition, area: Area): Frame | null {
  if (nodes.length === 0 || area.width === 0 || area.height === 0) return null;
  const extent = extentOf(nodes);
  const zoom = Math.max(
    LEAST_ZOOM,
    Math.min(1, (area.width - 90) / extent.width, (area.height - 90) / extent.height),
  );
  return {
    zoom,
    shift: shiftFor(extent, area, zoom),
    scroll: { x: Math.max(0, extent.x * zoom - 45), y: Math.max(0, extent.y * zoom - 45) },
  };
}

/** Another zoom. What was in the middle of the area stays there. */
export function zoomTo(
  wanted: number,
  { zoom, shift }: Frame,
  { nodes }: WorkflowDefinition,
  area: Area & { scroll: Point },
): Frame {
  // In hundredths, or the sum of many steps would drift off.
  const next = Math.min(MOST_ZOOM, Math.max(LEAST_ZOOM, Math.round(wanted * 100) / 100));
  const shifted = shiftFor(extentOf(nodes), area, next);
  const scrollFor = (scroll: number, size: number, before: number, after: number) =>
    Math.max(0, ((scroll + size / 2) / zoom - before + after) * next - size / 2);
  return {
    zoom: next,
    shift: shifted,
    scroll: {
      x: scrollFor(area.scroll.x, area.width, shift.x, shifted.x),
      y: scrollFor(area.scroll.y, area.height, shift.y, shifted.y),
    },
  };
}
