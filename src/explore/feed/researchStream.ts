/*
 * Asks the server for new stories and hands on its answer event by event while the stream is still
 * open. `refreshExploreWithRetry` opens it through `streamExploreRefresh`, `readEvents` cuts the
 * bytes into lines, and `readEvent` parses each line. A stream is complete only once an event says
 * `done`; an end before that is an error, which leads to one more request that excludes the ids
 * already received.
 */
import { apiPost } from '@/api/client';
import type { ExploreRefreshEvent, ExploreRefreshRequest } from '@/contract/explore';
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';
import { isRecord } from '@/lib/isRecord';
import { readablePosts } from './exploreApi';

/**
 * In bytes, counted anew for each connection.
 */
const LONGEST_STREAM = 1_000_000;
const MOST_EXCLUDED = 300;

type OnEvent = (event: ExploreRefreshEvent) => void;

/** The server has not said that it is done. */
class ResearchInterruptedError extends CodedError {
  override readonly name = 'ResearchInterruptedError';

  constructor() {
    super(text('Live update interrupted'), 'EXPLORE_INTERRUPTED');
  }
}

/** Posts that cannot be shown are left out, and with them the fields that would hold them. */
function readEvent(line: string): ExploreRefreshEvent | undefined {
  const trimmed = line.trim();
  if (!trimmed.startsWith('data:')) return undefined;
  const event: unknown = JSON.parse(trimmed.slice('data:'.length));
  if (!isRecord(event)) return undefined;
  const { post, posts, ...rest } = event;
  const [readablePost] = readablePosts([post]);
  return {
    ...rest,
    ...(readablePost && { post: readablePost }),
    ...(Array.isArray(posts) && { posts: readablePosts(posts) }),
  };
}

async function readEvents(
  reader: ReadableStreamDefaultReader<Uint8Array>,
  onEvent: OnEvent,
  signal: AbortSignal,
): Promise<void> {
  const decoder = new TextDecoder();
  let pending = '';
  let size = 0;
  let isDone = false;
  while (!isDone) {
    const { done: hasEnded, value } = await reader.read();
    // An abort during the read surfaces here, before the end of the stream could be taken for an
    // interruption.
    signal.throwIfAborted();
    if (hasEnded) throw new ResearchInterruptedError();
    size += value.byteLength;
    if (size > LONGEST_STREAM) throw new Error(text('Feed too large'));

    // `stream: true` holds back the bytes of a character that is cut in two. The last piece has no
    // line end yet and waits in `pending` for the next chunk.
    const lines = (pending + decoder.decode(value, { stream: true })).split('\n');
    pending = lines.pop() ?? '';
    for (const line of lines) {
      const event = readEvent(line);
      if (event === undefined) continue;
      if (event.error) throw new Error(event.error);
      onEvent(event);
      // Stops further reads, but the remaining lines of this chunk still go out.
      isDone ||= event.done === true;
    }
  }
}

/** Has the server look for new stories, and tells of each step while it does. */
async function streamExploreRefresh(
  request: ExploreRefreshRequest,
  signal: AbortSignal,
  onEvent: OnEvent,
): Promise<void> {
  const { body } = await apiPost<Response>('/api/explore/refresh', request, {
    raw: true,
    signal,
    headers: { Accept: 'text/event-stream' },
  });
  if (body === null) throw new Error(text('Stream unavailable'));
  const reader = body.getReader();
  try {
    await readEvents(reader, onEvent, signal);
  } finally {
    // Runs on success as well as on failure. It is not awaited and its rejection is swallowed, so
    // it cannot replace the error that is on its way out.
    reader.cancel().catch(() => undefined);
  }
}

/**
 * Our own error is known by its class, whatever the language of its message; the words are for
 * errors from elsewhere, such as 'Failed to fetch'.
 */
function isConnectionFailure(error: unknown): boolean {
  return (
    error instanceof ResearchInterruptedError ||
    (error instanceof Error && /interrupted|network|fetch/i.test(error.message))
  );
}

/** Goes on once where the connection has broken off, without what has come already. */
export async function refreshExploreWithRetry(
  request: ExploreRefreshRequest,
  signal: AbortSignal,
  onEvent: OnEvent,
): Promise<void> {
  const known = new Set(request.exclude);
  const run = () =>
    streamExploreRefresh(
      { ...request, exclude: [...known].slice(-MOST_EXCLUDED) },
      signal,
      (event) => {
        // Noted before the event is handed on. Both runs share the set, so the second excludes
        // what the first brought.
        for (const { id } of [event.post ?? [], event.posts ?? []].flat()) known.add(id);
        onEvent(event);
      },
    );
  try {
    await run();
  } catch (error) {
    // An abort must not start a second request, even where its error reads like a lost connection.
    signal.throwIfAborted();
    if (!isConnectionFailure(error)) throw error;
    onEvent({ status: 'reconnecting' });
    // A second failure goes to the caller.
    await run();
  }
}
