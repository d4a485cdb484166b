/*
 * Wraps the page in what the whole app shares: the query client, an error boundary around the
 * routed screens, the recovery key dialog and the toasts. The dialog and the toasts are siblings
 * of the boundary, so an error caught there leaves them mounted, and they have no router context
 * to draw on.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { type ReactNode, useEffect } from 'react';
import { BrowserRouter } from 'react-router';
import { RecoveryKeyModal } from '@/account/screens/RecoveryKeyModal';
import { queryClient } from '@/api/queryClient';
import { watchTheme } from '@/appearance/applyTheme';
import { watchPerf } from '@/appearance/perfStore';
import { ErrorBoundary } from '@/ui/ErrorBoundary';
import { ToastStack } from '@/ui/ToastStack';
import { installBackNavigation } from './backNavigation';
import { LastRouteRecorder } from './lastRoute';
import { watchPrivacyScreen } from './privacyScreen';

const pageWatchers = [watchTheme, watchPerf, installBackNavigation, watchPrivacyScreen];

export function AppProviders({ children }: { children: ReactNode }) {
  useEffect(() => {
    // Each watcher returns its own stop function, so the cleanup can end exactly what this mount
    // started.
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
      <RecoveryKeyModal />
      <ToastStack />
    </QueryClientProvider>
  );
}
