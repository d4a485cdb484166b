/*
 * Checks that the grant shown to the user does not flicker when consent is withdrawn. A small
 * component publishes what useAiMode returns, and the test watches it from outside. The bare
 * import of the processing boundary matters: its listener is what drops the cached answer.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { holdRequests, serve } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import './processingBoundary';
import { type AiMode, useAiMode } from './useAiMode';

let mode: AiMode | undefined;
const seen: boolean[] = [];

function Mode() {
  // Renders again on each change of the settings, since removing a query does not by itself tell
  // those who use it.
  useAiSettingsStore();
  mode = useAiMode();
  seen.push(mode.proGranted);
  return null;
}

test('taking back consent asks for the grant again, and what is known of it holds until then', async () => {
  await signInNewAccount();
  await render(
    <QueryClientProvider client={queryClient}>
      <Mode />
    </QueryClientProvider>,
  );
  await vi.waitFor(() => expect(mode?.proGranted).toBe(true));
  seen.length = 0;
  // Holds the next answer back, so that the time without one lasts long enough to be seen.
  const release = holdRequests('/api/ai/status');
  useAiSettingsStore.getState().setAllowAllDialogs(true);
  useAiSettingsStore.getState().setAllowAllDialogs(false);
  await vi.waitFor(() => expect(seen).not.toHaveLength(0));
  expect(seen).not.toContain(false);

  // The kept answer still says true, so a false can only come from the new one.
  serve('/api/ai/status', (status: object) => ({ ...status, proGranted: false }));
  release();
  await vi.waitFor(() => expect(mode?.proGranted).toBe(false));
  serve('/api/ai/status');
});
