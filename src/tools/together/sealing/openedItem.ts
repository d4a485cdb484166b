/*
 * Turns a memory or a conditional message into a readable title and text, and caches the result
 * for the components that show it. `useTogetherOpened` decides whether opening can be tried, and
 * `openTogetherItem` picks the path by kind. Payloads are checked for shape after decryption,
 * since their content is arbitrary JSON.
 */
import { skipToken, useQuery } from '@tanstack/react-query';
import { isApiError } from '@/api/errors';
import type { TogetherItem } from '@/contract/together';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { translate } from '@/i18n/translate';
import { isRecord } from '@/lib/isRecord';
import { mayBePlain } from '@/messaging/guards/placement';
import { useAuthStore } from '@/session/authStore';
import type { OpenedContent } from '@/tools/together/memories/memoryContent';
import { isClosed, togetherOpenKey } from '@/tools/together/togetherApi';
import { openConditionalText } from './conditionalText';
import { openPayloadOf, openTogetherPayload } from './sealedPayload';
import { TogetherError } from './togetherError';

/**
 * Counted in UTF-16 units, and for the text alone: 12,000 still opens, 12,001 is refused.
 */
const LONGEST_MEMORY = 12_000;
/**
 * Milliseconds. Opened content that no component uses any more leaves the cache after a minute.
 */
const KEPT_UNSEEN = 60_000;

async function openMemory(item: TogetherItem): Promise<OpenedContent> {
  const { payload, creatorId, createdAt } = item;
  const invalid = () => new TogetherError('This is no memory.', 'INVALID_MEMORY');
  // Today nobody can write a plain one: it would be the server's own words.
  if (!payload || (!payload.encrypted && !mayBePlain('direct', createdAt))) throw invalid();
  // The encrypted path also checks whose key sealed it; the plain one only parses the JSON.
  const memory = payload.encrypted
    ? await openPayloadOf(item, payload)
    : await openTogetherPayload(payload, creatorId);
  if (!isRecord(memory)) throw invalid();
  const { title, text } = memory;
  if (typeof title !== 'string' || typeof text !== 'string' || text.length > LONGEST_MEMORY) {
    throw invalid();
  }
  return { title, text };
}

/**
 * Tells whether there is something to open. A conditional message without its wrapped key has
 * nothing yet, so no query runs for it.
 */
const isSealed = (item: TogetherItem): boolean =>
  item.kind === 'memory' ? item.payload !== undefined : item.wrappedKey !== undefined;

export async function openTogetherItem(item: TogetherItem): Promise<OpenedContent> {
  if (item.kind === 'memory') return openMemory(item);
  if (item.kind === 'conditional') {
    return { title: translate('Conditional message'), text: await openConditionalText(item) };
  }
  throw new TogetherError('There is nothing to open.', 'TOGETHER_LOCKED');
}

/**
 * Stands for the sealed content in the query key: content sealed anew has another IV and is
 * therefore opened again. Plain content gives undefined.
 */
const ivOf = (sealed: TogetherItem['payload']) => (sealed?.encrypted ? sealed.iv : undefined);

/** The content of a memory or a released message. It is opened again when the item or the own keys have changed. */
export function useTogetherOpened(item: TogetherItem | null | undefined) {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const status = useE2eeStore((keys) => keys.status);
  const keyVersion = useE2eeStore((keys) => keys.keyVersion);
  // While this is false the query is skipped, so `data` is undefined for a key not cached, without
  // an error.
  const canOpen = item && status !== 'loading' && !isClosed(item) && isSealed(item);
  // The result never goes stale by itself, so whatever should cause a new opening has to be part
  // of the key.
  return useQuery({
    queryKey: [
      ...togetherOpenKey(userId, item?.id ?? ''),
      item?.status,
      ivOf(item?.payload),
      ivOf(item?.wrappedKey),
      status,
      keyVersion,
    ],
    queryFn: canOpen ? () => openTogetherItem(item) : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: KEPT_UNSEEN,
    // Allows two retries, three attempts in all, and only for API errors marked retryable. Other
    // failures, such as a wrong key, are reported at once.
    retry: (failures, error) => failures < 2 && isApiError(error) && error.isRetryable,
  });
}
