/*
 * Follows one model from publishing to replacement, through the same routes a device uses:
 * manifest, whole file, rest of a file, digest. The world is fresh for each test, which is why the
 * manifest is missing at first.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiGet, apiPost } from '@/api/client';
import { type ModelManifest, modelVersionPattern } from '@/contract/localModel';
import { hexEncode } from '@/lib/bytes';
import { enterFreshWorld } from '@/testing/world';

const manifest = () => apiGet<ModelManifest>('/api/local-ai/manifest?platform=web');

beforeEach(enterFreshWorld);

test('a published model can be fetched in pieces, until another one takes its place', async () => {
  await expect(manifest()).rejects.toMatchObject({ serverCode: 'MANIFEST_UNAVAILABLE' });
  await apiPost('/api/_control/model', { 'a.gguf': btoa('hello model'), 'b.gguf': btoa('x') });
  const { version, files, totalBytes } = await manifest();
  expect(version).toMatch(modelVersionPattern);
  // 'hello model' has 11 bytes and 'x' has one.
  expect(totalBytes).toBe(12);
  const [{ url = '', sha256 = '', bytes = 0 } = {}] = files;
  const whole = await fetch(url);
  expect([whole.status, await whole.text()]).toEqual([200, 'hello model']);
  // Byte 6 is the first after 'hello ', and the last of 11 bytes has the index 10.
  const rest = await fetch(url, { headers: { Range: 'bytes=6-' } });
  expect([rest.status, await rest.text()]).toEqual([206, 'model']);
  expect(rest.headers.get('Content-Range')).toBe(`bytes 6-10/${bytes}`);
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode('hello model'));
  expect(hexEncode(new Uint8Array(digest))).toBe(sha256);

  await apiPost('/api/_control/model', { 'a.gguf': btoa('other model') });
  // The new file changes the version, which is part of the old address.
  expect((await fetch(url)).status).toBe(404);
});
