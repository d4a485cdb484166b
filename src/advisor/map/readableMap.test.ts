/*
 * Checks that the map stays readable and steady, using the real layout, filter and view functions
 * on made-up memories. The first test follows the whole path from naming and layout through zoom
 * to dots and names in pixels, at several stage sizes. The others check the limit on shown
 * memories, the search, the links and the zoom, each with small inputs whose results can be worked
 * out by hand.
 */
import { expect, test } from 'vitest';
import type { MemoryNode } from '@/advisor/memory/graph/memoryGraph';
import type { MemoryNodeKind } from '@/advisor/memory/graph/nodeKinds';
import { layoutMemoryGraph } from './layoutMemoryGraph';
import { clearOfMarks, placesWithRoom, wordsOfMarks } from './mapMarks';
import { wheelFactor, wholeMap, zoomed } from './mapView';
import { nameBox, placeNames } from './placeNames';
import { findMemories, memoryLinks, namedMemories, shownMemories } from './shownMemories';

const kinds: MemoryNodeKind[] = ['decision', 'topic', 'conversation', 'task', 'person', 'date'];

/**
 * `fields` is spread last, so it overrides the defaults.
 */
const memory = (id: string, fields: Partial<MemoryNode> = {}): MemoryNode => ({
  id,
  kind: 'topic',
  label: `Memory number ${id}`,
  evidenceIds: [],
  dialogIds: [],
  weight: 1,
  ...fields,
});
/**
 * Without a kind, the kinds take turns, so that the memories are spread over them.
 */
const memories = (count: number, kind?: MemoryNodeKind) =>
  Array.from({ length: count }, (_, index) =>
    memory(String(index), { kind: kind ?? kinds[index % kinds.length] }),
  );
const labelOf = ({ label }: MemoryNode) => label;

test.for([
  { count: 24, stage: { width: 390, height: 390 }, least: 10 },
  { count: 24, stage: { width: 720, height: 540 }, least: 20 },
  { count: 150, stage: { width: 390, height: 390 }, least: 16 },
  { count: 220, stage: { width: 1000, height: 500 }, least: 60 },
])('$count memories can be read on $stage.width by $stage.height pixels', (sample) => {
  const { count, stage, least } = sample;
  const shown = memories(count);
  const named = namedMemories(shown, false);
  const layout = layoutMemoryGraph(shown, named);
  const view = wholeMap(layout.bounds, stage, 1);
  const { zoom } = view;
  // Moving dots off the marks can bring them together, so room is checked afterwards, on the moved
  // places.
  const places = placesWithRoom(
    shown.map(({ id }) => id),
    clearOfMarks(layout, zoom),
    zoom,
  );
  // From map units to pixels on the stage: take off the view's corner, then multiply by the zoom.
  const dots = [...places].map(([id, { x, y }]) => ({
    id,
    name: `Memory number ${id}`,
    at: { x: (x - view.x) * zoom, y: (y - view.y) * zoom },
  }));

  // Dots without room are dropped, so this guards against passing with an almost empty map.
  expect(dots.length).toBeGreaterThanOrEqual(least);
  for (const { id, at } of dots) {
    expect(at.x > 12 && at.x < stage.width - 12, `${id} is on the stage`).toBe(true);
    expect(at.y > 12 && at.y < stage.height - 12, `${id} is on the stage`).toBe(true);
    // Comparing ids looks at each pair once and leaves out the dot itself. The 20 pixels are a
    // little less than the 25 that `placesWithRoom` keeps.
    const touching = dots.filter(
      (other) => other.id < id && (other.at.x - at.x) ** 2 + (other.at.y - at.y) ** 2 < 20 ** 2,
    );
    expect(touching, `${id} has room`).toEqual([]);
  }

  const edges = { left: 0, right: stage.width };
  const names = placeNames(dots, [], 1, edges);
  expect(names.size).toBeGreaterThan(2);
  const boxes = dots.filter(({ id }) => names.has(id)).map((dot) => nameBox(dot, 1));
  for (const [index, a] of boxes.entries()) {
    expect(a.right).toBeLessThanOrEqual(stage.width);
    const covered = boxes
      .slice(0, index)
      .some((b) => a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom);
    expect(covered).toBe(false);
  }
  // One box for the core and one for each of the three hubs.
  expect(wordsOfMarks(layout.hubs, zoom)).toHaveLength(4);
});

test('the map holds 220 memories, the chosen one among them', () => {
  const all = memories(300, 'topic');
  const found = findMemories(all, labelOf, { kind: 'all', search: '' });
  expect(found).toHaveLength(300);
  const chosen = found[250] as MemoryNode;
  // Kind and weight are equal, so the stable sort keeps the order. Number 250 lies beyond the
  // limit of 220 and takes the last seat after 219 others; number 3 is already within and changes
  // nothing.
  expect(shownMemories(found, chosen)).toEqual([...found.slice(0, 219), chosen]);
  expect(shownMemories(found, found[3] as MemoryNode)).toEqual(found.slice(0, 220));
});

test('messages are found by their own kind only, and the display label counts as well', () => {
  const nodes = [
    memory('m', { kind: 'message', label: 'Launch' }),
    memory('d', { kind: 'decision', label: 'we decided to go', weight: 40 }),
    memory('b', { kind: 'board', label: 'Launch' }),
  ];
  // Only the display label of `d` contains the searched word, so finding it proves that both
  // labels are searched.
  const shortOf = ({ id, label }: MemoryNode) => (id === 'd' ? 'Launch in May' : label);
  const ids = (filter: Parameters<typeof findMemories>[2]) =>
    findMemories(nodes, shortOf, filter).map(({ id }) => id);
  // `m` matches the word but is a message, so it stays out. The spaces around the search are
  // trimmed.
  expect(ids({ kind: 'all', search: ' launch ' })).toEqual(['d', 'b']);
  expect(ids({ kind: 'message', search: '' })).toEqual(['m']);
});

test('a pair has one link, and a source joins its first memory to the next four', () => {
  const spoken = ['a', 'b', 'c', 'd', 'e', 'f', 'g'].map((id) =>
    memory(id, { evidenceIds: ['1', '2'] }),
  );
  const edges = [
    { from: 'b', to: 'a', relation: 'about' },
    { from: 'a', to: 'b', relation: 'mentions' },
    { from: 'a', to: 'gone', relation: 'has task' },
  ];
  const links = memoryLinks(spoken, edges).map(({ from, to }) => from + to);
  // The first edge makes `ba`, the second is the same pair, and `gone` is not shown. Source 1 then
  // joins `a` to `b`, `c`, `d` and `e`, of which `b` is already linked; `f` and `g` are past the
  // four. Source 2 repeats the same pairs and adds none.
  expect(links).toEqual(['ba', 'ac', 'ad', 'ae']);
});

test('what lies under the pointer stays there, down to the whole map', () => {
  const view = { x: 40, y: -20, zoom: 0.5 };
  const at = { x: 300, y: 100 };
  const under = (now: typeof view) => [now.x + at.x / now.zoom, now.y + at.y / now.zoom];
  const nearer = zoomed(view, wheelFactor({ deltaY: -9000, deltaMode: 0 }), at, 0.4);
  // One wheel event is held to a factor of 1.4, however large its step: 0.5 × 1.4 = 0.7.
  expect(nearer.zoom).toBeCloseTo(0.7);
  expect(under(nearer)).toEqual(under(view).map((value) => expect.closeTo(value)));
  // The factor stops at 0.7, which would give 0.35, so the lowest zoom of 0.4 takes over.
  expect(zoomed(view, wheelFactor({ deltaY: 9000, deltaMode: 1 }), at, 0.4).zoom).toBe(0.4);
});
