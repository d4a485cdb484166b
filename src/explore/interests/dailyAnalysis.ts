import type { Language } from '@/i18n/translate';
import { isDailyAnalysisDue, loadExploreConsent } from './exploreConsent';
import { runLocalTopicAnalysis } from './localTopicAnalysis';

/** Of all open tabs one analyses; the others take over what it stores. */
export async function runDailyAnalysis(userId: number, language: Language): Promise<void> {
  const name = `osmire-explore-analysis:${userId}`;
  await navigator.locks.request(name, { ifAvailable: true }, async (lock) => {
    // Another tab may just have finished: its news can be later than its lock.
    if (lock === null || !isDailyAnalysisDue(loadExploreConsent(userId))) return;
    await runLocalTopicAnalysis({ userId, language, daily: true });
  });
}
