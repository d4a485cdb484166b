import { beforeEach, expect, test } from 'vitest';
import { apiGet, apiPut } from '@/api/client';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { holdRequests, requestLog, whenQuiet } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { changeReferenceSites, syncReferenceSites } from './siteSaves';

const path = '/api/explore/references';
const atServer = async () =>
  (await apiGet<{ referenceSites: string[] }>(path)).referenceSites.join();
const here = () => useExploreConsent.getState().value.referenceSites.join();
const visit = () => syncReferenceSites(me, new AbortController().signal);
let me = 0;

beforeEach(async () => {
  me = (await signInNewAccount()).id;
  requestLog.length = 0;
});

test('the last list wins, however long an older one is on its way', async () => {
  const release = holdRequests(path);
  changeReferenceSites(me, ['https://www.a.example/news', 'b.example']);
  changeReferenceSites(me, ['b.example']);
  changeReferenceSites(me, []);
  expect(here()).toBe('');
  release();
  await whenQuiet();
  expect(await atServer()).toBe('');
});

test('a device without sites takes those of the server, unless it has cleared them itself', async () => {
  await apiPut(path, { referenceSites: ['a.example'] });
  await visit();
  expect(here()).toBe('a.example');

  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 503 } });
  changeReferenceSites(me, []);
  await whenQuiet();
  expect(await atServer()).toBe('a.example');
  await visit();
  expect([here(), await atServer()]).toEqual(['', '']);
});
