/*
 * Runs the daily analysis for Explore in the background and draws nothing. The component decides
 * whether it may run at all, from the user, the consent and the state of the keys; `analyseDaily`
 * then decides when, from timers and page events that all lead to the same `attempt`. A change in
 * any of these conditions tears the watch down and starts a new one.
 */
import { useEffect } from 'react';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { isDailyAnalysisDue } from '@/explore/interests/exploreConsent';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { type Language, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';

const FIRST_ATTEMPT = 1500;
const EVERY = 60_000;
const PAUSE = 900_000;

/** Looks now and then whether a day has passed, until the returned function is called. */
function analyseDaily(userId: number, language: Language): () => void {
  // Clearing the timers cannot stop an attempt that is already loading its module, so this is
  // asked again after the import.
  let hasStopped = false;
  let pausedUntil = 0;

  async function attempt(): Promise<void> {
    if (!navigator.onLine || Date.now() < pausedUntil) return;
    if (!isDailyAnalysisDue(useExploreConsent.getState().value)) return;
    // Set before the first `await`, so that `focus` and `visibilitychange` arriving together start
    // one run, not two. After a failure at 10:00 the looks of each minute pass idly until 10:15.
    pausedUntil = Date.now() + PAUSE;
    try {
      const { runDailyAnalysis } = await import('@/explore/interests/dailyAnalysis');
      if (!hasStopped) await runDailyAnalysis(userId, language);
    } catch {
      // Tried again after the pause.
    }
  }

  const first = setTimeout(attempt, FIRST_ATTEMPT);
  const timer = setInterval(attempt, EVERY);
  window.addEventListener('focus', attempt);
  window.addEventListener('online', attempt);
  document.addEventListener('visibilitychange', attempt);
  return () => {
    hasStopped = true;
    clearTimeout(first);
    clearInterval(timer);
    window.removeEventListener('focus', attempt);
    window.removeEventListener('online', attempt);
    document.removeEventListener('visibilitychange', attempt);
  };
}

/** Keeps the interests of Explore up to date for whoever has allowed it. */
export function ExploreDailyAnalysisRunner() {
  const language = useLanguage();
  const userId = useAuthStore(({ user }) => user?.id);
  const isAllowed = useExploreConsent(
    ({ value }) => value.mode === 'local' && value.dailyLocalAnalysis === true,
  );
  const keyStatus = useE2eeStore(({ status }) => status);
  // Any status other than these two lets the analysis start.
  const hasKeys = keyStatus !== 'loading' && keyStatus !== 'locked';
  useEffect(() => {
    if (userId !== undefined && isAllowed && hasKeys) return analyseDaily(userId, language);
  }, [userId, isAllowed, hasKeys, language]);
  return null;
}
