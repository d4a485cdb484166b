/*
 * Reads and writes the preferences document of the account at one address, taking it out of the
 * `preferences` field of the answer, and offers the reading as a shared query.
 */
import { queryOptions } from '@tanstack/react-query';
import { answerField } from '@/api/answerField';
import { apiGet, apiPut } from '@/api/client';
import { queryKeys } from '@/api/queryKeys';
import type { Preferences } from '@/contract/preferences';

export function getPreferences(signal?: AbortSignal): Promise<Preferences> {
  const path = '/api/user/preferences';
  return answerField(apiGet(path, { signal }), 'preferences');
}

/** Takes only the sections and fields that change; answers the whole stored document. */
export function updatePreferences(changes: Preferences): Promise<Preferences> {
  return answerField(apiPut('/api/user/preferences', changes), 'preferences');
}

/**
 * An answer stays fresh for five minutes; who needs the present state overrides `staleTime`, as
 * `readPreferences` does.
 */
export const preferencesQuery = () =>
  queryOptions({
    queryKey: queryKeys.preferences,
    queryFn: ({ signal }) => getPreferences(signal),
    staleTime: 300_000,
  });
