/*
 * Fetches the description of the model and turns it into a checked ModelManifest.
 * fetchModelManifest hands the body of a good response to validateModelManifest, which checks the
 * head, then the file list, then the sum of the sizes, and stops at the first that fails.
 * ModelStore puts the manifest it has stored through the same check.
 */
import * as v from 'valibot';
import { LocalAiError } from '@/ai/local-model/localAiState';
import { type ModelManifest, modelRuntime, modelVersionPattern } from '@/contract/localModel';
import { text } from '@/i18n/text';
import { isRecord } from '@/lib/isRecord';

const ADDRESS = '/api/local-ai/manifest?platform=web';
const MAX_FILES = 64;

/**
 * Whole numbers from 1 to 2^53 - 1, so an empty file is refused.
 */
const count = v.pipe(v.number(), v.safeInteger(), v.minValue(1));
const version = v.pipe(v.string(), v.regex(modelVersionPattern));

/**
 * Keys that are not named here are dropped from the output. `publishedAt` leaves in ISO form,
 * whatever parseable form it came in.
 */
const headSchema = v.object({
  schema: v.literal(1),
  product: v.literal('osmire-ai'),
  version,
  publishedAt: v.pipe(
    v.string(),
    v.check((date) => !Number.isNaN(Date.parse(date))),
    v.transform((date) => new Date(date).toISOString()),
  ),
  minimumApp: v.object({ web: v.optional(v.string(), '0.9.0'), androidVersionCode: count }),
  platform: v.literal('web'),
  runtime: v.literal(modelRuntime),
  runtimeVersion: version,
});

// No segment may lead out of the folder of its version.
const path = v.pipe(v.string(), v.maxLength(512), v.regex(/^(?!\.)[\w.-]+(?:\/(?!\.)[\w.-]+)*$/));

/**
 * A relative address such as /files/a.gguf is resolved against the origin of the page. "data:,a"
 * parses too, but fails on its protocol.
 */
const isWebAddress = (url: string) =>
  URL.canParse(url, location.origin) &&
  ['https:', 'http:'].includes(new URL(url, location.origin).protocol);

/**
 * Paths must differ, because two entries with one path would share one file on the device.
 */
const filesSchema = v.pipe(
  v.array(
    v.object({
      path,
      bytes: count,
      sha256: v.pipe(v.string(), v.regex(/^[\da-f]{64}$/)),
      url: v.pipe(v.string(), v.check(isWebAddress)),
    }),
  ),
  v.minLength(1),
  v.maxLength(MAX_FILES),
  v.check((files) => new Set(files.map((file) => file.path)).size === files.length),
);

const invalid = (message: string) => new LocalAiError(message, 'MANIFEST_INVALID');

export function validateModelManifest(value: unknown): ModelManifest {
  if (!isRecord(value)) throw invalid(text('Osmire AI model information is invalid.'));
  const head = v.safeParse(headSchema, value);
  if (!head.success) throw invalid(text('Osmire AI model information is unsupported.'));
  const files = v.safeParse(filesSchema, value.files);
  if (!files.success) throw invalid(text('Osmire AI model file list is invalid.'));
  const totalBytes = files.output.reduce((sum, { bytes }) => sum + bytes, 0);
  if (value.totalBytes !== totalBytes) {
    throw invalid(text('Osmire AI model size does not match its files.'));
  }
  // Not checked any further: a missing or odd value becomes an empty record instead of a refusal.
  const requirements = isRecord(value.requirements) ? { ...value.requirements } : {};
  return { ...head.output, requirements, totalBytes, files: files.output };
}

export async function fetchModelManifest(signal?: AbortSignal): Promise<ModelManifest> {
  let response: Response;
  try {
    response = await fetch(ADDRESS, {
      credentials: 'omit',
      cache: 'no-store',
      headers: { Accept: 'application/json' },
      signal,
    });
  } catch (cause) {
    // An abort leaves as the signal's own reason, not as a network failure.
    signal?.throwIfAborted();
    const message = text('Could not reach the Osmire AI download server.');
    throw new LocalAiError(message, 'MANIFEST_NETWORK', { cause });
  }
  // A body that is no JSON becomes null. With a good status it is then refused as invalid,
  // otherwise the default message and code below are used.
  const body: unknown = await response.json().catch(() => null);
  if (response.ok) return validateModelManifest(body);
  const { code, error } = isRecord(body) ? body : {};
  throw new LocalAiError(
    typeof error === 'string' ? error : text('Osmire AI is not published on this server yet.'),
    typeof code === 'string' ? code : 'MANIFEST_UNAVAILABLE',
  );
}
