/*
 * Checks that the device and the server end up with the same reference sites when saves are held
 * up, reads are slow or a request is refused. Each test starts with a new account, changes or
 * syncs the list, waits for the network to settle and compares the store with what the server
 * returns.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiGet, apiPut } from '@/api/client';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { holdRequests, requestLog, serve, whenQuiet } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { changeReferenceSites, syncReferenceSites } from './siteSaves';

const path = '/api/explore/references';
const atServer = async () =>
  (await apiGet<{ referenceSites: string[] }>(path)).referenceSites.join();
const here = () => useExploreConsent.getState().value.referenceSites.join();
/**
 * Reads `me` when called, so it syncs the account that `beforeEach` has just made.
 */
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

test('a list that was read before a change does not come back after it', async () => {
  await controlServer({ fault: { path, method: 'GET', times: 1, kind: 'delay', ms: 200 } });
  serve(path, () => ({ referenceSites: ['old.example'] }));
  // Not awaited yet: the change below has to land while this read is still delayed.
  const visiting = visit();
  changeReferenceSites(me, ['new.example']);
  await visiting;
  await whenQuiet();
  serve(path);
  expect([here(), await atServer()]).toEqual(['new.example', 'new.example']);
});

test('a device without sites takes those of the server, unless it has cleared them itself', async () => {
  // The first round fills the empty device with a.example. In the second the server has b.example,
  // but the device already has a list and keeps it.
  for (const site of ['a.example', 'b.example']) {
    await apiPut(path, { referenceSites: [site] });
    await visit();
    expect(here()).toBe('a.example');
  }

  // The refused save leaves the unsent mark behind, so the next visit sends the empty list instead
  // of taking b.example.
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 503 } });
  changeReferenceSites(me, []);
  await whenQuiet();
  expect(await atServer()).toBe('b.example');
  await visit();
  expect([here(), await atServer()]).toEqual(['', '']);
});
