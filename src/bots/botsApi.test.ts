/*
 * Follows an AI build through the bot client from start to end, first against the test server and
 * then with scripted answers for the same build.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { BotBuildProgress } from '@/contract/bots';
import { serve } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { botsApi } from './botsApi';
import { botTemplates } from './workflow/templates';

beforeEach(signInNewAccount);
let path = '';
afterEach(() => serve(path));

test('a workflow that AI builds is waited for, and one that it cannot build says why', async () => {
  const flow = botTemplates(false)[0]?.flow;
  if (flow === undefined) throw new Error('No templates');
  const { id } = await botsApi.create('Helper', `bot_${Date.now()}`, flow, 'en');
  // The server builds on, whatever becomes of a question about it.
  const fault = { path: `/api/bots/${id}/builds/`, times: 1, kind: 'refuse', status: 500 } as const;
  // One read of the build is refused with status 500, and `generate` still has to deliver the
  // workflow.
  await controlServer({ fault });
  const built = await botsApi.generate(id, 'Ask for a name and an email', flow);
  expect(built.definition.nodes.length).toBeGreaterThan(1);

  const [build] = await botsApi.builds(id);
  path = `/api/bots/${id}/builds/${build?.id}`;
  // Taken from the front, one for each read. The failed answer has no `errorCode`, so the client's
  // fallback code is expected.
  const answers: BotBuildProgress[] = [{ status: 'running' }, { status: 'failed' }];
  serve(path, () => answers.shift());
  await expect(botsApi.resumeBuild(id, String(build?.id))).rejects.toMatchObject({
    status: 502,
    serverCode: 'BOT_AI_PLAN_INVALID',
  });
  // Both answers are used up: the client asked again after `running`.
  expect(answers).toEqual([]);
});
