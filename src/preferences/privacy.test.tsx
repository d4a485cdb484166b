/*
 * Exercises saving and following the privacy choices against a test server that can be told to
 * refuse requests or lose answers. Each test signs in a new account, empties the query cache and
 * starts `followPrivacy` itself, so the device's switches react as they do in the app. What is
 * shown is read through `usePrivacy`, and what is stored through `getPreferences`.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { useChatPrefsStore } from './chatPrefsStore';
import { getPreferences, updatePreferences } from './preferencesApi';
import { followPrivacy, savePrivacy, usePrivacy } from './privacy';

const path = '/api/user/preferences';
const device = () => {
  const { shareTyping, sendReadReceipts } = useChatPrefsStore.getState();
  return { shareTyping, sendReadReceipts };
};

let userId: number;
let stop: () => void;

beforeEach(async () => {
  userId = (await signInNewAccount()).id;
  // Emptied before following starts: `followPrivacy` applies at once whatever the cache holds,
  // which could belong to the previous account.
  queryClient.clear();
  stop = followPrivacy();
});
afterEach(async () => {
  stop();
  // A fault that was not used up would otherwise hit the next test.
  await controlServer({ clear: true });
});

async function watchPrivacy() {
  const { result } = await renderHook(() => usePrivacy().privacy, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
    ),
  });
  return result;
}

test('changes add up with those of another device, and a refused one takes back only itself', async () => {
  const shown = await watchPrivacy();
  expect(shown.current).toMatchObject({ lastSeen: 'everyone', readReceipts: true });
  await updatePreferences({ privacy: { bio: 'nobody' } });

  await controlServer({ fault: { path, method: 'PUT', kind: 'refuse', status: 400, times: 1 } });
  // The answer to the next one is lost, which is not the same.
  await controlServer({ fault: { path, method: 'PUT', kind: 'lose-answer', times: 1 } });
  // Neither call is awaited yet. Saves of one account run in a chain, so this one meets the
  // refusal and the next one the lost answer, after which `savePrivacy` reads again, finds
  // `nobody` stored and counts that as success.
  const refused = savePrivacy(userId, 'readReceipts', false);
  const saved = savePrivacy(userId, 'lastSeen', 'nobody');
  await expect.poll(() => shown.current).toMatchObject({ readReceipts: false, lastSeen: 'nobody' });
  await expect(refused).rejects.toThrow();
  await saved;
  const expected = {
    lastSeen: 'nobody',
    onlineStatus: 'everyone',
    bio: 'nobody',
    profilePhoto: 'everyone',
    readReceipts: true,
    typingIndicators: true,
  };
  expect((await getPreferences()).privacy).toEqual(expected);
  await expect.poll(() => shown.current).toEqual(expected);
});

test('a switch that is turned off and on again ends as it was turned last', async () => {
  const shown = await watchPrivacy();
  const changes = [false, true, false].map((on) => savePrivacy(userId, 'typingIndicators', on));
  // Two saves are still waiting here. The end of the first must not lift the unsaved value, which
  // belongs to the third call.
  await changes[0];
  expect(device().shareTyping).toBe(false);
  await Promise.all(changes);
  expect((await getPreferences()).privacy?.typingIndicators).toBe(false);
  await expect.poll(() => shown.current.typingIndicators).toBe(false);
});

test('a device that does not know the choice of the account yet keeps to the last one it knew', async () => {
  useChatPrefsStore.setState({ shareTyping: false, sendReadReceipts: false });
  // Without a method the fault also meets the reading that `savePrivacy` does before it writes.
  await controlServer({ fault: { path, kind: 'refuse', status: 400, times: 2 } });
  await expect(savePrivacy(userId, 'readReceipts', true)).rejects.toThrow();
  // The cache held no preferences, so `follow` returned early even while `true` was waiting to be
  // saved.
  expect(device()).toEqual({ shareTyping: false, sendReadReceipts: false });

  await controlServer({ clear: true });
  await watchPrivacy();
  await expect.poll(device).toEqual({ shareTyping: true, sendReadReceipts: true });
});
