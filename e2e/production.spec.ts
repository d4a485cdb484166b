/*
 * Checks what the production build holds and how its pages treat foreign scripts. Two builds are
 * compared by the modules and file names they contain, and a page loaded as a blob shows whether
 * its script is stopped.
 */
import { expect, test } from '@playwright/test';
import { build as buildWithVite, type Rolldown } from 'vite';

async function build(configFile: string): Promise<Rolldown.RolldownOutput['output']> {
  // The result stays in memory, so no earlier build on the disk is overwritten.
  const result = await buildWithVite({ configFile, logLevel: 'silent', build: { write: false } });
  return (result as Rolldown.RolldownOutput).output;
}

test('the door of the journeys and the model on the device are no part of what people get', async () => {
  const extras = (output: Rolldown.RolldownOutput['output']) => ({
    hasDoor: output.some(
      (file) => file.type === 'chunk' && file.moduleIds.some((id) => id.includes('/src/testing/')),
    ),
    // The worker is built by itself, and comes as a file without modules.
    model: output
      .map(({ fileName }) => /startWorker|localAi\.worker|\.wasm$/.exec(fileName)?.[0])
      .filter((name) => name !== undefined)
      .sort(),
  });
  expect(extras(await build('vite.config.ts'))).toEqual({ hasDoor: false, model: [] });
  // Set for the second build alone and removed after it, as later code in this process would see
  // it too.
  process.env.VITE_LOCAL_AI = 'true';
  const withBoth = await build('e2e/vite.config.ts');
  delete process.env.VITE_LOCAL_AI;
  const model = ['.wasm', 'localAi.worker', 'startWorker'];
  expect(extras(withBoth)).toEqual({ hasDoor: true, model });
});

test('a page that somebody sends as a file runs no script, and the own pages run theirs', async ({
  page,
}) => {
  const blocked: string[] = [];
  page.on('console', (message) => {
    if (message.text().includes('Content Security Policy')) blocked.push(message.text());
  });
  await page.goto('/login');
  await expect(page.getByRole('button', { name: 'Enter Osmire' })).toBeVisible();
  expect(blocked).toEqual([]);
  const title = await page.evaluate(async () => {
    const text = '<title>Letter</title><script>document.title = "Break-in"</script>';
    const frame = document.createElement('iframe');
    frame.src = URL.createObjectURL(new Blob([text], { type: 'text/html' }));
    await new Promise((resolve) => {
      // Set before the frame is added, so that the load cannot be missed.
      frame.onload = resolve;
      document.body.append(frame);
    });
    return frame.contentDocument?.title;
  });
  // A script that ran would have changed this to “Break-in”. The single blocked message below
  // shows that it was stopped, not merely absent.
  expect(title).toBe('Letter');
  expect(blocked).toHaveLength(1);
});
