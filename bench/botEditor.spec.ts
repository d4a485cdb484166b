/*
 * Measures the editor of a bot's workflow at 40 steps: how long the frames take while a card is
 * dragged, and how much work a key press costs in the field for a step's name. The test makes an
 * account and a bot through the API, opens that bot and waits for its saved draft. The drag comes
 * first, and the DevTools session that counts the work is opened only after it. Both results go
 * into one report with their limits.
 */
import type { Page } from '@playwright/test';
import { keepRecoveryKey } from '../e2e/signIn.ts';
import { createStep } from '../src/bots/workflow/graph.ts';
import type { BotDetail } from '../src/contract/bots.ts';
import type { StepType, WorkflowDefinition, WorkflowEdge } from '../src/contract/botWorkflow.ts';
import { test } from './release.ts';
import { ownWork, workOf } from './workOf.ts';

const STEPS = 40;
/**
 * Even, so that each letter is taken back by the Backspace after it and the name ends as it began.
 */
const KEYS = 60;
const types: StepType[] = ['reply', 'question', 'condition', 'memory', 'record'];

declare global {
  interface Window {
    stopCounting: () => number[];
  }
}

/** As large as a workflow can be. */
function largestWorkflow(): WorkflowDefinition {
  const nodes = Array.from({ length: STEPS }, (_, place) => {
    const type = place === 0 ? 'trigger' : (types[place % types.length] ?? 'reply');
    return { ...createStep(type, place), title: `Step ${place}` };
  });
  const edges: WorkflowEdge[] = nodes.slice(1).flatMap<WorkflowEdge>(({ id }, place) => {
    // Because of slice(1), nodes[place] is the step before the one whose id is at hand: at place 0
    // the edge runs from Step 0 to Step 1.
    const { id: from = '', type = 'reply' } = nodes[place] ?? {};
    if (type !== 'condition') return { from, to: id, branch: 'next' };
    // A condition leads to the next step when true and past it when false: from Step 2 to Step 3
    // and to Step 4. The last condition is Step 37, so even there a step after the next one
    // exists.
    return [
      { from, to: id, branch: 'true' },
      { from, to: nodes[place + 2]?.id ?? id, branch: 'false' },
    ];
  });
  return { v: 1, nodes, edges };
}

/** Moves a card about, and gives how long each frame took. */
async function dragCard(page: Page): Promise<number[]> {
  const card = page.locator('.step-card-body', { hasText: 'Step 9' });
  const { x = 0, y = 0 } = (await card.boundingBox()) ?? {};
  await page.mouse.move(x + 30, y + 30);
  await page.mouse.down();
  await page.mouse.move(x + 50, y + 50, { steps: 4 });
  await page.evaluate(() => {
    const frames: number[] = [];
    let before: number | undefined;
    let request = 0;
    const step = (now: number) => {
      // The first call has no frame before it to compare with, so it only sets the start.
      if (before !== undefined) frames.push(now - before);
      before = now;
      request = requestAnimationFrame(step);
    };
    request = requestAnimationFrame(step);
    // Counting ends in a later evaluate, which reaches the frames only through window. Cancelling
    // the request made last ends the chain, as each step asks for just one more.
    window.stopCounting = () => {
      cancelAnimationFrame(request);
      return frames;
    };
  });
  for (let round = 0; round < 6; round += 1) {
    await page.mouse.move(x + 330, y + 130, { steps: 60 });
    await page.mouse.move(x + 50, y + 50, { steps: 60 });
  }
  const frames = await page.evaluate(() => window.stopCounting());
  await page.mouse.up();
  return frames;
}

test('a workflow with 40 steps', async ({ context, page, baseURL, report }) => {
  await context.addCookies([{ name: 'csrf_token', value: 'bench', url: baseURL ?? '' }]);
  const post = async (path: string, data: object) => {
    // The same value as in the csrf_token cookie set above.
    const headers = { 'X-CSRF-Token': 'bench' };
    return (await context.request.post(path, { headers, data })).json();
  };
  const account = { username: 'ada', password: 'ada keeps this', aiConsentVersion: 99 };
  await post('/api/_control', { account });
  const details = { name: 'Helper', handle: 'my_helper', language: 'en' };
  const { bot }: { bot: BotDetail } = await post('/api/bots', {
    ...details,
    definition: largestWorkflow(),
  });
  await page.goto('/chat');
  await keepRecoveryKey(page);
  await page.goto(`/chat/bots/${bot.id}`);
  await page.getByText('Saved draft').waitFor();
  await page.waitForTimeout(2000);

  const frames = await dragCard(page);
  const late = frames.filter((frame) => frame > 17).length;

  const devtools = await context.newCDPSession(page);
  // Its own time: on a busy machine the page waits as well.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const field = page.getByRole('textbox', { name: 'Step name' });
  await field.click();
  const keys: number[] = [];
  for (let key = 0; key < KEYS; key += 1) {
    const before = await workOf(devtools, ownWork);
    await page.keyboard.press(key % 2 === 0 ? 'a' : 'Backspace');
    // The second reading waits for the callback of a frame, so that what the key press sets off
    // until then counts for this key and not for the next.
    await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(resolve)));
    keys.push((await workOf(devtools, ownWork)) - before);
  }
  await report([
    {
      name: 'Workflow with 40 steps, dragging a card: frames that take longer than 17 ms',
      value: (late / frames.length) * 100,
      unit: '%',
      limit: 1,
    },
    {
      name: '… a key press in the settings of a step: script, style and layout',
      value: keys.sort((a, b) => a - b)[KEYS >> 1] ?? Number.NaN,
      unit: 'ms',
      limit: 8,
    },
  ]);
});
