import { answerField } from '@/api/answerField';
import { repeatIfLost } from '@/api/askAgain';
import { apiGet, apiPost, apiPut } from '@/api/client';
import { changedPost, type ExplorePost, explorePost } from '@/contract/explore';
import { readable } from '@/contract/fields';
import { CodedError } from '@/lib/codedError';

interface ExploreFeedQuery {
  topics: readonly string[];
  language?: string;
  referenceSites: readonly string[];
  trending?: boolean;
  /** How many posts the client has already, those that wait to be shown included. */
  offset?: number;
}

/** The posts that can be shown. */
export function readablePosts(posts: unknown): ExplorePost[] {
  return Array.isArray(posts) ? readable(explorePost, posts) : [];
}

export async function fetchExploreFeed(
  { topics, language, referenceSites, trending = false, offset = 0 }: ExploreFeedQuery,
  signal?: AbortSignal,
): Promise<ExplorePost[]> {
  const query = new URLSearchParams();
  if (topics.length > 0) query.set('topics', topics.join());
  if (language) query.set('language', language);
  query.set('referenceSites', referenceSites.join());
  if (trending) query.set('trending', 'true');
  if (offset !== 0) query.set('offset', String(offset));
  return readablePosts(await answerField(apiGet(`/api/explore?${query}`, { signal }), 'posts'));
}

/** Answers the fields of the post that have changed. */
export async function likePost(
  postId: string,
  liked: boolean,
  signal?: AbortSignal,
): Promise<Partial<ExplorePost>> {
  const path = `/api/explore/${encodeURIComponent(postId)}/like`;
  const answer = await repeatIfLost(() => apiPost(path, { liked }, { signal }));
  return readable(changedPost, [answer])[0] ?? {};
}

export async function readReferenceSites(signal?: AbortSignal): Promise<string[]> {
  const sites = await answerField(apiGet('/api/explore/references', { signal }), 'referenceSites');
  return Array.isArray(sites) ? sites : [];
}

export async function saveReferenceSites(referenceSites: readonly string[]): Promise<void> {
  await apiPut('/api/explore/references', { referenceSites });
}

class StorySpeechError extends CodedError<'EXPLORE_TTS_EMPTY' | 'EXPLORE_TTS_INVALID'> {
  override readonly name = 'StorySpeechError';
}

/** The story as sound. A failure of the server comes as an `ApiError` with its code. */
export async function fetchStorySpeech(postId: string, signal?: AbortSignal): Promise<Blob> {
  const response = await apiPost<Response>(
    `/api/explore/${encodeURIComponent(postId)}/speak`,
    {},
    { raw: true, signal, headers: { Accept: 'audio/wav, audio/*, */*' } },
  );
  const sound = await response.blob();
  if (sound.size === 0) throw new StorySpeechError('EXPLORE_TTS_EMPTY', 'EXPLORE_TTS_EMPTY');
  const type = `${response.headers.get('content-type')} ${sound.type}`.toLowerCase();
  // A proxy that answers in the server's place sends a document.
  if (/application\/json|text\/html/.test(type)) {
    throw new StorySpeechError('EXPLORE_TTS_INVALID', 'EXPLORE_TTS_INVALID');
  }
  return sound.slice(0, sound.size, 'audio/wav');
}
