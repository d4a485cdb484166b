/*
 * Follows the daily analysis by one field, lastLocalAnalysisAt: untouched while the keys are
 * locked, renewed once they no longer stand in the way, and left alone again right after a run.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { setExploreConsent, useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { signInNewAccount } from '@/testing/people';
import { ExploreDailyAnalysisRunner } from './ExploreDailyAnalysisRunner';

const DAY = 86_400_000;
const consent = () => useExploreConsent.getState().value;

test('messages are looked through once a day, as soon as their keys are there', async () => {
  await signInNewAccount();
  useE2eeStore.getState().setLocked(null, true);
  // A full day back, 86,400,000 ms, so that a run is due and only the locked keys hold it off.
  const yesterday = new Date(Date.now() - DAY).toISOString();
  setExploreConsent({
    mode: 'local',
    topics: [],
    dailyLocalAnalysis: true,
    lastLocalAnalysisAt: yesterday,
  });
  await render(<ExploreDailyAnalysisRunner />);
  window.dispatchEvent(new Event('focus'));
  // That nothing happens cannot be polled for, so an unwanted run gets 300 ms to show itself.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(consent().lastLocalAnalysisAt).toBe(yesterday);

  // No focus event follows here: the change in the key store alone has to start the run.
  useE2eeStore.getState().setDisabled();
  await expect.poll(() => consent().lastLocalAnalysisAt).not.toBe(yesterday);
  // A pause follows, whatever the record says.
  setExploreConsent({ ...consent(), lastLocalAnalysisAt: yesterday });
  window.dispatchEvent(new Event('focus'));
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(consent().lastLocalAnalysisAt).toBe(yesterday);
});
