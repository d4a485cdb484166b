import { afterEach, beforeEach, expect, test } from 'vitest';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { deleteDialog } from '@/messaging/api/dialogs';
import { deleteMessageRest } from '@/messaging/api/messages';
import {
  addTestMessages,
  createTestChannel,
  createTestDialog,
  createTestGroup,
} from '@/testing/conversations';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { holdRequests, requestLog } from '@/testing/network';
import { openOtherTab } from '@/testing/otherTab';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { runDailyAnalysis } from './dailyAnalysis';
import { feedTopics } from './exploreConsent';
import { setExploreConsent, useExploreConsent } from './exploreConsentStore';
import {
  cancelLocalTopicAnalysis,
  runLocalTopicAnalysis,
  useExploreAnalysisProgress,
} from './localTopicAnalysis';

let me: Person;
let peer: Person;
const consent = () => useExploreConsent.getState().value;
const progress = () => useExploreAnalysisProgress.getState();
const analyse = () => runLocalTopicAnalysis({ userId: me.userId, language: 'en' });

/** From before the conversation was encrypted. */
const write = (dialogId: number, { userId }: Person, texts: string[]) =>
  addTestMessages(
    dialogId,
    userId,
    texts.map((content) => ({ content, e2eeEncrypted: false, e2eeProtocol: null })),
  );

beforeEach(async () => {
  me = await registerPerson();
  peer = await registerPerson();
  await actAs(me);
  setExploreConsent({ mode: 'local', topics: [], referenceSites: [] });
});

afterEach(async () => {
  cancelLocalTopicAnalysis();
  await controlServer({ clear: true });
});

test('interests come from what one has written to others, also where it is encrypted', async () => {
  const direct = await createTestDialog(me.userId, peer.userId);
  const group = await createTestGroup([me.userId, peer.userId]);
  await write(direct, peer, ['My telescope']);
  await deliver(direct, me, me, await writeMessage(me, peer, 'The sourdough has risen'));
  // More than the first page.
  await write(group, me, ['A guitar', ...Array.from({ length: 90 }, () => 'ok')]);
  const [film = 0] = await write(group, me, ['A fine film']);
  await deleteMessageRest(film);
  await write(await createTestChannel([me.userId]), me, ['Bitcoin']);
  await write(await createTestDialog(me.userId), me, ['My workout']);
  const cleared = await createTestGroup([me.userId, peer.userId]);
  await write(cleared, me, ['Xbox']);
  await deleteDialog(cleared, 'self');

  const path = `/api/chat/dialogs/${group}/messages`;
  await controlServer({ fault: { path, kind: 'refuse', status: 500, times: 1 } });
  requestLog.length = 0;
  await analyse();
  expect(progress()).toMatchObject({ status: 'completed', userId: me.userId, done: 2, total: 2 });
  expect(consent().topics.toSorted()).toEqual(['Music', 'food']);
  expect(consent().automaticTopics).toEqual(consent().topics);
  // Nothing but reading.
  expect(requestLog.filter((request) => !request.startsWith('GET /api/'))).toEqual([]);
});

test('one’s own picks stay first, and what is no longer found goes', async () => {
  const picks = Array.from({ length: 11 }, (_, place) => `Pick ${place}`);
  const before = {
    mode: 'local',
    topics: [...picks, 'Space'],
    automaticTopics: ['Space'],
  } as const;
  setExploreConsent({ ...before, topics: [...before.topics], automaticTopics: ['Space'] });
  await analyse();
  expect(consent()).toMatchObject(before);
  expect(consent().lastLocalAnalysisAt).toBeDefined();

  const group = await createTestGroup([me.userId, peer.userId]);
  await write(group, me, ['A guitar', 'Another guitar', 'A recipe']);
  await analyse();
  expect(consent().topics).toEqual([...picks, 'Music']);
  expect(consent().automaticTopics).toEqual(['Music', 'food']);
});

test('an analysis that fails or is stopped changes nothing', async () => {
  const group = await createTestGroup([me.userId, peer.userId]);
  await write(group, me, ['A guitar']);
  const path = `/api/chat/dialogs/${group}/messages`;
  await controlServer({ fault: { path, kind: 'refuse', status: 403, times: 1 } });
  await analyse();
  expect(progress().status).toBe('error');
  expect(consent().lastLocalAnalysisAt).toBeUndefined();

  const stops = [
    () => setExploreConsent({ mode: 'manual', topics: ['Tea'] }),
    () => useE2eeStore.getState().setLocked(null, true),
  ];
  for (const stop of stops) {
    setExploreConsent({ mode: 'local', topics: ['Tea'] });
    const release = holdRequests(path);
    const over = analyse();
    await expect.poll(() => progress().total).toBe(1);
    stop();
    release();
    await over;
    expect(progress().status).toBe('idle');
    expect(consent()).toMatchObject({ topics: ['Tea'], lastLocalAnalysisAt: undefined });
  }
});

test('one tab looks for all of them once a day', async () => {
  const group = await createTestGroup([me.userId, peer.userId]);
  await write(group, me, ['A guitar']);
  setExploreConsent({ mode: 'local', topics: [], dailyLocalAnalysis: true });
  const other = openOtherTab();
  const elsewhere = new Promise<() => void>((resolve) => {
    void other.window.navigator.locks.request(
      `osmire-explore-analysis:${me.userId}`,
      () => new Promise<void>((release) => resolve(release)),
    );
  });
  const release = await elsewhere;
  await runDailyAnalysis(me.userId, 'en');
  expect(progress().status).toBe('idle');
  release();
  await expect
    .poll(async () => {
      await runDailyAnalysis(me.userId, 'en');
      return feedTopics(consent());
    })
    .toEqual(['Music']);
  const { lastLocalAnalysisAt } = consent();
  await runDailyAnalysis(me.userId, 'en');
  expect(consent().lastLocalAnalysisAt).toBe(lastLocalAnalysisAt);
  other.close();
});
