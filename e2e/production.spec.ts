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
