/*
 * Measures how long the expression picker takes to appear when it is opened again, once for the
 * emoji tab and once for the stickers. Each round mounts the picker in a fresh host, waits for a
 * given selector to match, and removes everything again.
 */
import '@/appearance/styles.css';
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import type { BenchmarkRow } from '@/testing/benchmark';
import { ExpressionPicker } from './ExpressionPicker';

const ROUNDS = 15;

const ignore = () => undefined;
const picker = createElement(ExpressionPicker, {
  onEmoji: ignore,
  onSend: async () => false,
  onClose: ignore,
});

const nextFrame = () => new Promise(requestAnimationFrame);

/** From the press until the picker with its choices has been painted. */
async function open(choice: string): Promise<number> {
  const host = document.body.appendChild(document.createElement('div'));
  const root = createRoot(host);
  // Lets the empty host settle in a frame of its own, so that adding it is not part of the time.
  await nextFrame();
  const start = performance.now();
  root.render(picker);
  do await nextFrame();
  while (host.querySelector(choice) === null);
  // The frame that shows it ends before the next one begins.
  await nextFrame();
  const time = performance.now() - start;
  root.unmount();
  host.remove();
  return time;
}

async function measure(tab: string, choice: string): Promise<BenchmarkRow> {
  localStorage.setItem('osmire.expression.tab', tab);
  // An unmeasured first opening, so that one-time loading does not count.
  await open(choice);
  const times: number[] = [];
  while (times.length < ROUNDS) times.push(await open(choice));
  // Sorted as numbers so that index 7 of the 15 times is the median, which one slow round hardly
  // shifts.
  times.sort((a, b) => a - b);
  return {
    name: `Opening the picker again on ${tab}`,
    value: times[Math.floor(ROUNDS / 2)] ?? Number.NaN,
    unit: 'ms',
    limit: 100,
  };
}

export async function opening(): Promise<BenchmarkRow[]> {
  return [await measure('emoji', '[data-emoji]'), await measure('stickers', '.expression-send')];
}
