/*
 * Browser tests of how the AI switches and the Explore consent act on each other. Each starts with
 * AI turned off and a personal consent in place, so whatever shows as on at first comes from
 * Explore alone. The outcome is read both from the switches and from the two stores.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { setExploreConsent, useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { signInNewAccount } from '@/testing/people';
import { AiSettings } from './AiSettings';

/**
 * The names are the ariaLabels, which easy mode does not change.
 */
const toggle = (name: string) => page.getByRole('switch', { name, exact: true });
/**
 * Reads the store at each call, so an assertion after a click sees the new value.
 */
const consent = () => useExploreConsent.getState().value;

beforeEach(async () => {
  await signInNewAccount();
  setExploreConsent({ mode: 'manual', topics: ['Tea'], referenceSites: ['example.org'] });
  useAiSettingsStore.getState().setEnabled(false);
  await render(
    <QueryClientProvider client={queryClient}>
      <AiSettings />
    </QueryClientProvider>,
  );
});

test('AI counts as on while Explore is personal, and turning it off ends both', async () => {
  // enabled is false at this point, so only the manual consent can make this switch checked.
  await expect.element(toggle('Enable AI features')).toBeChecked();
  await toggle('Enable AI features').click();
  // Declining empties the topics but must keep the reference sites.
  expect(consent()).toMatchObject({
    mode: 'declined',
    topics: [],
    referenceSites: ['example.org'],
  });
  expect(useAiSettingsStore.getState().enabled).toBe(false);
  await expect.element(toggle('Personalized Explore')).not.toBeChecked();
});

test('Explore becomes personal only by a choice', async () => {
  // Explore starts out personal, so this click declines it. The next click only opens the dialog,
  // and closing that must leave the switch off.
  await toggle('Personalized Explore').click();
  expect(consent().mode).toBe('declined');
  await toggle('Personalized Explore').click();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(toggle('Personalized Explore')).not.toBeChecked();
  await page.getByRole('button', { name: 'Topics and privacy' }).click();
  await page.getByRole('button', { name: 'Energy' }).click();
  await page.getByRole('button', { name: 'Use selected interests' }).click();
  await expect.element(toggle('Personalized Explore')).toBeChecked();
  // The stored topic is "energy", not the label "Energy" on the button. "Tea" is gone because
  // declining emptied the list.
  expect(consent()).toMatchObject({ mode: 'manual', topics: ['energy'] });
});
