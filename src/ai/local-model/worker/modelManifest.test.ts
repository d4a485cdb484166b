/*
 * Checks which step of validateModelManifest refuses a bad value: one that is no record, or a good
 * manifest spoiled in a single respect. The refusals share one code, so a word of the message
 * tells them apart.
 */
import { expect, test } from 'vitest';
import { type ModelManifest, modelRuntime } from '@/contract/localModel';
import { validateModelManifest } from './modelManifest';

const file = { path: 'a.gguf', bytes: 5, sha256: 'a'.repeat(64), url: '/files/a.gguf' };
const manifest: ModelManifest = {
  schema: 1,
  product: 'osmire-ai',
  version: '1.0',
  publishedAt: '2027-01-01T00:00:00.000Z',
  minimumApp: { web: '0.1.0', androidVersionCode: 1 },
  platform: 'web',
  runtime: modelRuntime,
  runtimeVersion: '3.13',
  requirements: {},
  totalBytes: 5,
  files: [file],
};
/**
 * One more than the 64 allowed, under different paths, so that the check for duplicates cannot be
 * what refuses them.
 */
const manyFiles = Array.from({ length: 65 }, (_, place) => ({ ...file, path: `${place}.gguf` }));

// Where files are added, `totalBytes` grows with them (2 × 5 = 10, 65 × 5 = 325), which leaves
// only the list wrong.
test.each([
  ['no record', 'invalid', []],
  ['another runtime', 'unsupported', { ...manifest, runtime: 'other' }],
  ['a version that leads elsewhere', 'unsupported', { ...manifest, version: '../..' }],
  ['no date', 'unsupported', { ...manifest, publishedAt: 'soon' }],
  ['one path twice', 'file list', { ...manifest, totalBytes: 10, files: [file, file] }],
  ['too many files', 'file list', { ...manifest, totalBytes: 325, files: manyFiles }],
  ['a path that leads elsewhere', 'file list', { ...manifest, files: [{ ...file, path: '../a' }] }],
  ['an address that is none', 'file list', { ...manifest, files: [{ ...file, url: 'data:,a' }] }],
  ['a byte too many', 'size', { ...manifest, totalBytes: 6 }],
])('a manifest with %s is refused', (_, message, value) => {
  const refusal = { code: 'MANIFEST_INVALID', message: expect.stringContaining(message) };
  expect(() => validateModelManifest(value)).toThrow(expect.objectContaining(refusal));
  // Its date is already in ISO form, so the good manifest comes back equal.
  expect(validateModelManifest(manifest)).toEqual(manifest);
});
