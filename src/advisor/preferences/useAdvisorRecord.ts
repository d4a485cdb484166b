import { useCallback, useEffect, useState } from 'react';
import { namesOfChats } from '@/ai/privacy/namesOfChats';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { queryClient } from '@/api/queryClient';
import type { DialogSummary } from '@/contract/dialogs';
import type { CurrentUser } from '@/contract/users';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { currentSession } from '@/session/session';
import { type AdvisorRecord, onRecordChangedElsewhere, readAdvisorRecord } from './advisorRecord';
import { defaultStyle } from './writingStyles';

/** Everybody whom the account knows by name. */
function knownNames(user: CurrentUser, dialogs: readonly DialogSummary[]): string {
  const { people, usernames, rooms } = namesOfChats(user, dialogs);
  return [...new Set([...people, ...usernames, ...rooms].filter(Boolean))].join('\n');
}

const atFirst = (): AdvisorRecord => ({
  history: [],
  style: defaultStyle(),
  facts: '',
  entities: '',
  scopes: [],
  // As far as it may be read: the account's answer about AI can come later than this record.
  sourceId: 'all',
});

async function readFields(): Promise<Partial<AdvisorRecord> | null> {
  const session = currentSession();
  if (session === null) return null;
  const { userId, user, ended } = session;
  const stored = await readAdvisorRecord(userId);
  if (stored !== null) {
    return ended.aborted
      ? null
      : {
          ...stored,
          style: stored.style || defaultStyle(),
          scopes: stored.scopes.filter(hasAiConsentForDialog),
        };
  }
  const dialogs = await queryClient.ensureQueryData(dialogsQuery()).catch(() => []);
  return ended.aborted
    ? null
    : { style: defaultStyle(), facts: '', entities: knownNames(user, dialogs) };
}

/** What the advisor goes by at the moment, from its stored record. */
export function useAdvisorRecord(isActive: boolean) {
  const [record, setRecord] = useState(atFirst);
  const [isLoaded, setLoaded] = useState(false);

  /** Settles in any case. What cannot be read stays as it is here, and in storage. */
  const reload = useCallback(async () => {
    const fields = await readFields().catch(() => null);
    if (fields !== null) setRecord((now) => ({ ...now, ...fields }));
  }, []);

  useEffect(() => {
    if (!isActive) return;
    const handle = new AbortController();
    void reload().then(() => {
      if (!handle.signal.aborted) setLoaded(true);
    });
    const userId = currentSession()?.userId;
    if (userId !== undefined) onRecordChangedElsewhere(userId, handle.signal, reload);
    return () => {
      handle.abort();
      setLoaded(false);
    };
  }, [isActive, reload]);

  const adopt = useCallback(
    (fields: Partial<AdvisorRecord>) => setRecord((now) => ({ ...now, ...fields })),
    [],
  );
  return { record, isLoaded, reload, adopt };
}
