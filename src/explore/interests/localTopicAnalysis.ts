import { create } from 'zustand';
import type { DialogSummary } from '@/contract/dialogs';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import type { Language } from '@/i18n/translate';
import { nextTurn } from '@/lib/nextTurn';
import { getDialogs } from '@/messaging/api/dialogs';
import { currentSession, requireSession } from '@/session/session';
import { findAuthoredTexts } from './authoredTexts';
import { isDailyAnalysisDue } from './exploreConsent';
import { useExploreConsent } from './exploreConsentStore';
import { TopicCounter } from './topicCounter';

const PUBLISH_EVERY = 200;

export interface AnalysisProgress {
  /** Whose messages are read; null while nothing has been. */
  userId: number | null;
  status: 'idle' | 'running' | 'completed' | 'error';
  /** Conversations that were read. */
  done: number;
  /** 0 until the first conversation is opened. */
  total: number;
  /** What was found so far. */
  topics: string[];
}

const idle: AnalysisProgress = { userId: null, status: 'idle', done: 0, total: 0, topics: [] };

export const useExploreAnalysisProgress = create<AnalysisProgress>()(() => idle);

interface AnalysisRequest {
  userId: number;
  language: Language;
  /** Reads less, and only when a day has passed. */
  daily?: boolean;
  /** Where the list of conversations is at hand. */
  dialogs?: readonly DialogSummary[] | undefined;
}

interface AnalysisRun {
  userId: number;
  isDaily: boolean;
  end: AbortController;
  whenOver: Promise<void>;
}

let activeRun: AnalysisRun | null = null;

const show = (progress: Partial<AnalysisProgress>) => useExploreAnalysisProgress.setState(progress);

/** Also forgets what the last analysis has shown. */
export function cancelLocalTopicAnalysis(): void {
  activeRun?.end.abort();
  activeRun = null;
  show(idle);
}

useExploreConsent.subscribe(({ value }, { value: before }) => {
  const isRevoked =
    value.mode !== 'local' || (activeRun?.isDaily === true && value.dailyLocalAnalysis !== true);
  if (isRevoked || value.language !== before.language) cancelLocalTopicAnalysis();
});

useE2eeStore.subscribe(({ privateKey }, before) => {
  if (before.privateKey !== null && privateKey !== before.privateKey) cancelLocalTopicAnalysis();
});

/** The person's own picks stay, and stay first. */
function keepFound(userId: number, found: string[]): void {
  requireSession(userId);
  const { value, set } = useExploreConsent.getState();
  const { topics, automaticTopics = [] } = value;
  const picked = topics.filter((topic) => !automaticTopics.includes(topic));
  set({
    ...value,
    ...(found.length > 0 && { topics: [...picked, ...found], automaticTopics: found }),
    lastLocalAnalysisAt: new Date().toISOString(),
  });
}

async function analyse(request: AnalysisRequest, signal: AbortSignal): Promise<void> {
  const { userId, language, daily = false } = request;
  const counter = new TopicCounter();
  let publishedAt = Number.NEGATIVE_INFINITY;
  // Whoever has started it sees that first.
  await nextTurn();
  await findAuthoredTexts({
    userId,
    dialogs: request.dialogs ?? (await getDialogs(signal)),
    mostPages: daily ? 2 : 6,
    workers: daily ? 2 : 4,
    signal,
    onText: (text) => counter.add(text),
    onProgress: (done, total) => {
      const now = performance.now();
      if (signal.aborted || (done < total && now - publishedAt < PUBLISH_EVERY)) return;
      publishedAt = now;
      show({ done, total, topics: counter.topics(language) });
    },
  });
  signal.throwIfAborted();
  // Its person may have started one in another tab meanwhile, which has read more.
  if (daily && !isDailyAnalysisDue(useExploreConsent.getState().value)) {
    cancelLocalTopicAnalysis();
    return;
  }
  const topics = counter.topics(language);
  keepFound(userId, topics);
  show({ status: 'completed', topics });
}

/**
 * Finds out from the person's own messages what they care for. Everything happens on this device; only names of topics
 * remain. Never rejects: `useExploreAnalysisProgress` tells how it went. Joins an analysis that is under way.
 */
export function runLocalTopicAnalysis(request: AnalysisRequest): Promise<void> {
  const { userId, daily = false } = request;
  const session = currentSession(userId);
  const consent = useExploreConsent.getState().value;
  const isWanted = consent.mode === 'local' && (!daily || isDailyAnalysisDue(consent));
  if (session === null || !isWanted) return Promise.resolve();
  if (activeRun?.userId === userId) return activeRun.whenOver;

  cancelLocalTopicAnalysis();
  session.ended.addEventListener('abort', cancelLocalTopicAnalysis, { once: true });
  show({ userId, status: 'running' });
  const end = new AbortController();
  const whenOver = analyse(request, end.signal)
    .catch(() => {
      if (end.signal.aborted) return;
      show({ status: 'error' });
      // The other conversations are still being read.
      end.abort();
    })
    .finally(() => {
      if (activeRun?.end === end) activeRun = null;
    });
  activeRun = { userId, isDaily: daily, end, whenOver };
  return whenOver;
}
