/*
 * Sets up what surrounds the whole app: the query client, the error boundary, the router and the
 * page-wide watchers. The recovery key dialog, the install card and the toasts stand beside the
 * boundary, so an error caught there leaves them mounted, and they are outside the router.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { type ReactNode, useEffect, useState } from 'react';
import { BrowserRouter } from 'react-router';
import { queryClient } from '@/api/queryClient';
import { InstallPrompt } from '@/app/install/InstallPrompt';
import { LastRouteRecorder } from '@/app/start/lastRoute';
import { watchTheme } from '@/appearance/applyTheme';
import { watchPerf } from '@/appearance/perfStore';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { installBackNavigation } from '@/page/backNavigation';
import { watchPrivacyScreen } from '@/page/privacyScreen';
import { useBusy } from '@/page/useBusy';
import { ErrorBoundary } from '@/ui/controls/ErrorBoundary';
import { ScreenOnDemand } from '@/ui/controls/ScreenOnDemand';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { recoveryKeyModal } from './lazyScreens';

/**
 * Each entry starts something when called and returns the function that stops it; a new watcher
 * has to do the same.
 */
const pageWatchers = [watchTheme, watchPerf, installBackNavigation, watchPrivacyScreen];

function RecoveryKeyOnDemand() {
  const isWaiting = useE2eeStore(({ pendingRecovery }) => pendingRecovery !== null);
  // Set during rendering, which makes React render again straight away; the check of wasNeeded
  // keeps that from looping.
  const [wasNeeded, setNeeded] = useState(false);
  // It stays once it was there, or it could not close gently.
  if (isWaiting && !wasNeeded) setNeeded(true);
  // Follows isWaiting, not wasNeeded: the page stops being busy once the key is dealt with,
  // although the dialog remains mounted.
  useBusy('recovery-key', isWaiting);
  return wasNeeded ? <ScreenOnDemand screen={recoveryKeyModal} meanwhile={null} isDialog /> : null;
}

export function AppProviders({ children }: { children: ReactNode }) {
  useEffect(() => {
    const stops = pageWatchers.map((watch) => watch());
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return (
    <QueryClientProvider client={queryClient}>
      <ErrorBoundary>
        <BrowserRouter>
          <LastRouteRecorder />
          {children}
        </BrowserRouter>
      </ErrorBoundary>
      <RecoveryKeyOnDemand />
      <InstallPrompt />
      <ToastStack />
    </QueryClientProvider>
  );
}
