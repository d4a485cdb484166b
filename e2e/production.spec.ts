import { expect, test } from '@playwright/test';
import { build, type Rolldown } from 'vite';

async function modulesOf(configFile: string): Promise<string[]> {
  const result = await build({ configFile, logLevel: 'silent', build: { write: false } });
  const { output } = result as Rolldown.RolldownOutput;
  return output.flatMap((file) => (file.type === 'chunk' ? file.moduleIds : []));
}

test('the door of the journeys is no part of what people get', async () => {
  const isForTests = (module: string) => module.includes('/src/testing/');
  expect((await modulesOf('vite.config.ts')).filter(isForTests)).toEqual([]);
  expect((await modulesOf('e2e/vite.config.ts')).some(isForTests)).toBe(true);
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
      frame.onload = resolve;
      document.body.append(frame);
    });
    return frame.contentDocument?.title;
  });
  expect(title).toBe('Letter');
  expect(blocked).toHaveLength(1);
});
