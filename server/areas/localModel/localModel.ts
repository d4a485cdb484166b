/*
 * Publishes the model files of this server: a manifest that lists them with sizes and digests, and
 * a download route that can go on from a given byte. Both work out the version from the files as
 * they are at that moment, and the version is part of each download address. A manifest therefore
 * stays good just as long as the set of files does. A separate route lets tests publish files of
 * their own.
 */
import { createHash } from 'node:crypto';
import { type ModelManifest, modelRuntime } from '../../../src/contract/localModel.ts';
import { CONTROL_PATH } from '../../faults.ts';
import { type Api, answer, Refusal, readBody } from '../../http.ts';
import { type PublishedFile, publishedFiles, publishTestFiles } from './modelFiles.ts';

const FILES = '/api/local-ai/files';

/** Another file is another version, so that nobody goes on with half of each. */
function versionOf(files: readonly PublishedFile[]): string {
  // The name is hashed along with the digest, so renaming a file also makes a new version. The
  // order of the files counts too, and readFolder sorts them for that reason among others.
  const digests = files.map(({ name, sha256 }) => `${name} ${sha256}\n`).join('');
  return createHash('sha256').update(digests).digest('hex').slice(0, 16);
}

/** Open to everybody: the device downloads the model without its cookies. */
export function addLocalModelArea(api: Api): void {
  api.get('/api/local-ai/manifest', async (call) => {
    const files = await publishedFiles(call.get('world'));
    if (files.length === 0 || call.req.query('platform') !== 'web') {
      const message = 'Osmire AI is not published on this server yet.';
      throw new Refusal(404, message, 'MANIFEST_UNAVAILABLE');
    }
    const version = versionOf(files);
    // The check above has ruled out an empty list, for which Math.max would give -Infinity and
    // toISOString would throw.
    const newest = Math.max(...files.map(({ publishedAt }) => publishedAt.getTime()));
    const manifest: ModelManifest = {
      schema: 1,
      product: 'osmire-ai',
      version,
      publishedAt: new Date(newest).toISOString(),
      minimumApp: { web: '0.1.0', androidVersionCode: 1 },
      platform: 'web',
      runtime: modelRuntime,
      runtimeVersion: '3.13',
      requirements: {},
      totalBytes: files.reduce((sum, { bytes }) => sum + bytes, 0),
      files: files.map(({ name, bytes, sha256 }) => ({
        path: name,
        bytes,
        sha256,
        url: `${FILES}/${version}/${name}`,
      })),
    };
    return answer(call, manifest);
  });

  api.get(`${FILES}/:version/:name`, async (call) => {
    const { version, name } = call.req.param();
    const files = await publishedFiles(call.get('world'));
    const file = files.find((published) => published.name === name);
    // After a change of files, a download begun under the old version gets 404 here and the device
    // has to fetch the manifest again. Working out the version anew is cheap, as readFolder
    // remembers digests by path, size and time of change.
    if (file === undefined || versionOf(files) !== version) throw new Refusal(404, 'Not found.');
    // Only the open form, such as 'bytes=6-', is understood. Any other range, such as 'bytes=0-5',
    // counts as none and gets the whole file with status 200.
    const range = /^bytes=(\d+)-$/.exec(call.req.header('Range') ?? '')?.[1];
    const start = Number(range ?? 0);
    // In a file of 11 bytes the last place is 10, so 'bytes=11-' is refused: the device has
    // everything already.
    if (start >= file.bytes) throw new Refusal(416, 'There is nothing left to send.');
    return call.body(file.read(start), range === undefined ? 200 : 206, {
      'Content-Type': 'application/octet-stream',
      'Content-Length': String(file.bytes - start),
      'Accept-Ranges': 'bytes',
      ...(range !== undefined && {
        'Content-Range': `bytes ${start}-${file.bytes - 1}/${file.bytes}`,
      }),
    });
  });
}

export function addLocalModelTestRoutes(api: Api): void {
  api.post(`${CONTROL_PATH}/model`, async (call) => {
    const files = (await readBody(call)) as Record<string, string>;
    // Without holdAt the limit is 0, which no start lies below, so downloads run to their end.
    publishTestFiles(call.get('world'), files, Number(call.req.query('holdAt') ?? 0));
    return answer(call, {});
  });
}
