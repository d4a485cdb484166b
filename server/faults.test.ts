/*
 * Checks the deliberate faults from the client's side: each test registers an account, orders a
 * fault through the control route, then calls the ordinary API functions and looks at what they
 * report. The two tests cover an answer lost after the work, and refusals that begin after a
 * skipped request.
 */
import { beforeEach, expect, test } from 'vitest';
import { getProfile } from '@/account/profileApi';
import { apiGet } from '@/api/client';
import { getPreferences, updatePreferences } from '@/preferences/preferencesApi';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

beforeEach(enterFreshWorld);

test('a lost answer is a failure, although the work was done, once', async () => {
  await registerTestAccount();
  const path = '/api/user/preferences';
  // Browsers repeat a request by themselves when a connection that served before breaks without an answer.
  for (const level of [1, 2, 3]) {
    // Limited to PUT, so the read below is not struck. With `times: 1`, a repeat by the browser
    // would succeed and the update would not reject.
    await controlServer({ fault: { path, method: 'PUT', times: 1, kind: 'lose-answer' } });
    await expect(updatePreferences({ ai: { level } })).rejects.toMatchObject({ code: 'OFFLINE' });
    expect(await getPreferences()).toMatchObject({ ai: { level } });
  }
  await updatePreferences({ ai: { level: 4 } });
});

test('faults strike the requests they name, after those they let pass', async () => {
  await registerTestAccount();
  await controlServer({
    fault: { path: '/api/', times: 2, skip: 1, kind: 'refuse', status: 503, code: 'BUSY' },
  });
  // Control requests do not use up the skip. The first profile request does, the second and the
  // health request take the two strikes.
  await controlServer({ strip: ['bio'] });
  expect(await getProfile()).not.toHaveProperty('bio');
  const busy = { status: 503, serverCode: 'BUSY' };
  await expect(getProfile()).rejects.toMatchObject(busy);
  await expect(apiGet('/api/health')).rejects.toMatchObject(busy);
  await controlServer({ clear: true });
  expect(await getProfile()).toHaveProperty('bio', null);
});
