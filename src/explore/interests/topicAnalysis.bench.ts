/*
 * Measures how long a full topic analysis takes over ten conversations of 80 long messages each,
 * and how long it holds the page meanwhile. The messages and the consent are put in place first,
 * and only then do the clock and both watches start. The outcome is read from the progress store,
 * because the analysis itself resolves even when it has failed.
 */
import { type BenchmarkRow, watchPage, watchTasks } from '@/testing/benchmark';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setExploreConsent } from './exploreConsentStore';
import { runLocalTopicAnalysis, useExploreAnalysisProgress } from './localTopicAnalysis';

const CONVERSATIONS = 10;
const MESSAGES = 80;
/**
 * Longer than the 4,000 characters that the counter examines, so its cut is part of what is
 * measured.
 */
const LENGTH = 4_900;
const sentence = 'The quick brown fox jumps over the lazy dog, and روباه قهوه‌ای از روی سگ می‌پرد. ';

/** 800 long messages of one's own, while the interests found so far are shown. */
export async function benchTopicAnalysis(): Promise<BenchmarkRow[]> {
  const { id: me } = await signInNewAccount();
  for (let place = 0; place < CONVERSATIONS; place += 1) {
    const peer = await registerTestAccount();
    // The numbers in front make the 800 texts differ; the counter would skip repeated ones. The
    // sentence has 81 characters, so 80 of them make 6,480, enough to fill the 4,900 that are
    // kept.
    const messages = Array.from({ length: MESSAGES }, (_, number) => ({
      content: `${place}.${number} A guitar. ${sentence.repeat(80)}`.slice(0, LENGTH),
      e2eeEncrypted: false,
      e2eeProtocol: null,
    }));
    await addTestMessages(await createTestDialog(me, peer.id), me, messages);
  }
  await controlServer({ actAs: me });
  // Without local mode the analysis would return at once and leave the status idle.
  setExploreConsent({ mode: 'local', topics: [], referenceSites: [] });

  await new Promise((resolve) => setTimeout(resolve, 100));
  const endWatch = watchPage();
  const endTasks = watchTasks();
  const start = performance.now();
  await runLocalTopicAnalysis({ userId: me, language: 'en' });
  const duration = performance.now() - start;
  const longestStop = endWatch();
  const longestTask = endTasks();
  const { status, topics } = useExploreAnalysisProgress.getState();
  // Guards against timing a run that did nothing: the guitar must be found, and no other topic.
  if (status !== 'completed' || topics.join() !== 'Music') throw new Error('Nothing was found.');
  return [
    { name: 'Interests in 800 long messages: found', value: duration, unit: 'ms' },
    { name: '… longest task (0: all within 50 ms)', value: longestTask, unit: 'ms', limit: 50 },
    { name: '… the page stands still at most', value: longestStop, unit: 'ms' },
  ];
}
