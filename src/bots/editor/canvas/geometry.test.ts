/*
 * Checks the pure geometry of the canvas: reading order, free places, fitting, zooming, clamping
 * and lines. Workflows come from a small builder in which one letter is one step, so the expected
 * numbers can be worked out by hand.
 */
import { expect, test } from 'vitest';
import { placeOfStep } from '@/bots/workflow/graph';
import type { WorkflowDefinition, WorkflowEdge } from '@/contract/botWorkflow';
import { connectionLine, fitWorkflow, freeCount, movedBy, orderSteps, zoomTo } from './geometry';

/**
 * Each letter of `steps` becomes a card, 300 apart from x = 100 at y = 120, and each edge is two
 * letters, from and to: 'Ab' joins A to b.
 */
function flow(steps: string, ...edges: string[]): WorkflowDefinition {
  return {
    v: 1,
    nodes: [...steps].map((id, place) => ({
      id,
      // Capitals begin a workflow.
      type: id === id.toUpperCase() ? 'trigger' : 'reply',
      title: id,
      position: { x: 100 + 300 * place, y: 120 },
      config: {},
    })),
    edges: edges.map(([from, to]): WorkflowEdge => ({ from, to, branch: 'next' }) as WorkflowEdge),
  };
}

// In the first case A leads to b and b to a, then B finds b already visited, and x follows in the
// second pass.
test.each([
  ['what no trigger reaches comes last', flow('xbAaB', 'Ab', 'ba', 'Bb'), 'AbaBx'],
  [
    'a step with two ways to it stands where the first one leads',
    flow('Aabc', 'Aa', 'Ab', 'ac', 'bc'),
    'Aacb',
  ],
  ['a circle and a lost target end nothing', flow('Aab', 'Aa', 'ab', 'ba', 'a?'), 'Aab'],
])('%s', (_, definition, expected) => {
  expect(
    orderSteps(definition)
      .map(({ id }) => id)
      .join(''),
  ).toBe(expected);
});

test('a new card lies where no other one is', () => {
  // Three cards, of which the last one was moved to the place of the fourth.
  const { nodes } = flow('Aab');
  const [last] = nodes.slice(-1);
  if (last) last.position = placeOfStep(3);
  // Counting starts at the number of cards, 3, which is covered, so 4 comes out; the place left
  // empty in between is not looked at.
  expect(freeCount(nodes)).toBe(4);
  expect(freeCount(flow('Aa').nodes)).toBe(2);
});

test('a workflow is shown whole, in the middle and never larger than it is', () => {
  // One card is 250 by 132, so x shifts by (1000 - 250) / 2 - 100 = 275 and y by (700 - 132) / 2 -
  // 120 = 164.
  expect(fitWorkflow(flow('A'), { width: 1000, height: 700 })).toEqual({
    zoom: 1,
    shift: { x: 275, y: 164 },
    scroll: { x: 55, y: 75 },
  });
  // Twelve cards span 3550, and 910 / 3550 is about 0.26, which the least zoom lifts to 0.4.
  expect(fitWorkflow(flow('Aabcdefghijk'), { width: 1000, height: 700 })?.zoom).toBe(0.4);
  expect(fitWorkflow(flow('A'), { width: 0, height: 700 })).toBeNull();
});

test('what is in the middle stays there when it gets larger', () => {
  const definition = flow('Aabcdef');
  const area = { width: 400, height: 400 };
  const before = fitWorkflow(definition, area);
  if (before === null) throw new Error('There is something to show.');
  const after = zoomTo(0.8, before, definition, { ...area, scroll: { x: 300, y: 0 } });
  const middle = ({ zoom, shift }: typeof after, scroll: { x: number; y: number }) => ({
    x: Math.round((scroll.x + 200) / zoom - shift.x),
    y: Math.round((scroll.y + 200) / zoom - shift.y),
  });
  // Both sides give x 1250 and y 186: the shift in y falls from 314 to 64 while the scroll in x
  // grows from 300 to 800.
  expect(middle(after, after.scroll ?? { x: 0, y: 0 })).toEqual(middle(before, { x: 300, y: 0 }));
});

test('cards stay on the canvas, and lines meet their ports', () => {
  expect(movedBy({ x: 10, y: 5990 }, -20, 20)).toEqual({ x: 0, y: 6000 });
  const { path, label } = connectionLine('false', { x: 0, y: 0 }, { x: 300, y: 100 });
  // Half the distance would bend by only 25, so the minimum of 55 applies: 250 + 55 and 300 - 55.
  expect(path).toBe('M250 94C305 94 245 166 300 166');
  expect(label).toEqual({ x: 275, y: 118 });
});
