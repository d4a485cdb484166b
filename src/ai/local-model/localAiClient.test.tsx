import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { StoredModel } from '@/settings/ai/StoredModel';
import { openOtherTab } from '@/testing/otherTab';
import { signInNewAccount } from '@/testing/people';
import { makeTinyModel, publishModel } from '@/testing/tinyModel';
import { LocalAiClient, localAiClient } from './localAiClient';
import { LOCAL_AI_IDLE_MS, type LocalAiState } from './localAiState';

const model = makeTinyModel();
const half = model.length / 2;

const suggest = (signal?: AbortSignal) =>
  localAiClient.suggest(
    {
      dialogId: 5,
      mode: 'reply',
      tone: 'normal',
      level: 3,
      count: 2,
      locale: 'en-US',
      context: [{ role: 'them', text: 'Will you come on Friday?' }],
    },
    signal,
  );

/** Resolves as soon as the model does this. */
const whenIn = (phase: LocalAiState['phase']) =>
  new Promise<void>((resolve) => {
    const stop = localAiClient.subscribe(() => {
      if (localAiClient.snapshot().phase !== phase) return;
      stop();
      resolve();
    });
  });

beforeAll(async () => {
  await publishModel(model, half);
  await signInNewAccount();
  useAiSettingsStore.getState().enableForDialog(5);
});
afterEach(() => vi.restoreAllMocks());

test('a download keeps other tabs out, and goes on where a closed tab has left it', async () => {
  const tab = openOtherTab();
  const other = await tab.load<typeof import('./localAiClient')>(
    '/src/ai/local-model/localAiClient.ts',
  );
  void other.localAiClient.install();
  await expect.poll(() => other.localAiClient.snapshot().downloadedBytes).toBe(half);
  await expect(localAiClient.install()).rejects.toMatchObject({ code: 'MODEL_BUSY' });
  await expect(localAiClient.delete()).rejects.toMatchObject({ code: 'MODEL_BUSY' });
  await expect(suggest()).rejects.toMatchObject({ code: 'MODEL_MISSING' });

  tab.close();
  // The browser takes a moment to let go of the file.
  const install = () => localAiClient.install().catch((error: unknown) => error);
  await expect.poll(install).toMatchObject({ phase: 'idle', downloadedBytes: model.length });
});

test('the model stays loaded between answers, until nobody has asked for a while', async () => {
  const phases = new Set<string>();
  const stop = localAiClient.subscribe(() => phases.add(localAiClient.snapshot().phase));
  expect(await suggest()).toContainEqual(expect.any(String));
  expect(phases).toContain('loading');
  phases.clear();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await localAiClient.health();
  await vi.advanceTimersByTimeAsync(LOCAL_AI_IDLE_MS - 1);
  await localAiClient.health();
  expect(phases).not.toContain('loading');
  await vi.advanceTimersByTimeAsync(LOCAL_AI_IDLE_MS);
  vi.useRealTimers();
  await localAiClient.health();
  expect(phases).toContain('loading');
  stop();
  // A busy machine takes its time to answer.
}, 60_000);

test.each([
  [
    'its question is taken back',
    (question: AbortController) => question.abort(),
    { name: 'AbortError', message: 'Operation cancelled' },
  ],
  [
    'the page is hidden',
    () => {
      vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
      document.dispatchEvent(new Event('visibilitychange'));
    },
    { code: 'ABORTED' },
  ],
  [
    'it may not read the conversation any more',
    () => useAiSettingsStore.getState().revokeE2eeConsent(5),
    { name: 'AbortError', message: 'AI access revoked' },
  ],
])('the model stops when %s', async (_, end, failure) => {
  const question = new AbortController();
  const answer = suggest(question.signal);
  await whenIn('answering');
  end(question);
  await expect(answer).rejects.toMatchObject(failure);
});

test('what it may not read never reaches the model', async () => {
  await expect(suggest()).rejects.toMatchObject({ code: 'AI_CONSENT_REQUIRED' });
  const messages = [1, 2, 3].map((id) => ({ id, fromMe: true, text: 'Hello' }));
  const tooFew = localAiClient.categorize({
    dialogId: 5,
    locale: 'en',
    messages: [...messages, { id: 4, fromMe: true, text: ' ' }],
  });
  await expect(tooFew).rejects.toMatchObject({ code: 'CATEGORIZE_TOO_SHORT' });
  const client = new LocalAiClient(null);
  await expect(client.status()).rejects.toMatchObject({ code: 'FEATURE_DISABLED' });
});

async function openVersions(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  return (await root.getDirectoryHandle('osmire-ai')).getDirectoryHandle('models');
}

test('a full disk is told as one, and leaves the installed model as it is', async () => {
  const { installedVersion } = await localAiClient.status();
  const { usage = 0 } = await navigator.storage.estimate();
  const { origin } = location;
  await cdp().send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + half });
  for (const other of [1, 2]) {
    await publishModel(model.with(-1, other));
    await expect(localAiClient.install()).rejects.toMatchObject({ code: 'INSUFFICIENT_STORAGE' });
  }
  await cdp().send('Storage.overrideQuotaForOrigin', { origin });
  expect(await localAiClient.status()).toMatchObject({ installedVersion });
  await localAiClient.verify();
  // Nobody will ask for the rest of the first of the two.
  const versions: string[] = [];
  for await (const name of (await openVersions()).keys()) versions.push(name);
  expect(versions).toHaveLength(2);
});

test('a damaged file is noticed, and loaded again', async () => {
  const { installedVersion } = await localAiClient.status();
  const folder = await (await openVersions()).getDirectoryHandle(installedVersion ?? '');
  const file = await (await folder.getFileHandle('tiny.gguf')).createWritable();
  await file.write(new Uint8Array(model.length));
  await file.close();
  await expect(localAiClient.verify()).rejects.toMatchObject({ code: 'MODEL_CORRUPT' });
  await publishModel(model);
  await localAiClient.install();
  await localAiClient.verify();
});

test('the settings free its space', async () => {
  await render(<StoredModel />);
  await expect.element(page.getByText('Legacy cached model files (0.3 MB)')).toBeVisible();
  const free = page.getByRole('button', { name: 'Free storage' });
  await free.click();
  await expect.element(free).not.toBeInTheDocument();
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle('osmire-ai');
  for await (const name of folder.keys()) expect.unreachable(`${name} is still there.`);
});
