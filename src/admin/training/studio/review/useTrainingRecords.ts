import { useCallback, useEffect, useRef, useState } from 'react';
import { getTrainingRecords, type RecordFilter } from '@/admin/training/trainingApi';
import type { TrainingRecord, TrainingRecordPage } from '@/contract/training';
import { useWhenConnected } from '@/ui/useWhenConnected';

export interface TrainingRecords {
  records: readonly TrainingRecord[];
  filter: Required<RecordFilter>;
  setFilter: (filter: Required<RecordFilter>) => void;
  isLoading: boolean;
  /** The list of the chosen filter could not be loaded. */
  hasFailed: boolean;
  nextCursor: TrainingRecordPage['nextCursor'];
  /** From the start, or the page that follows. Fails unless another loading has taken its place. */
  load: (cursor?: TrainingRecordPage['nextCursor']) => Promise<void>;
}

/** The examples that the server has. Whatever is loaded last is shown, even when an earlier answer comes later. */
export function useTrainingRecords(): TrainingRecords {
  const [filter, setFilter] = useState<Required<RecordFilter>>({
    domain: '',
    status: '',
    score: '',
  });
  const [records, setRecords] = useState<readonly TrainingRecord[]>([]);
  const [nextCursor, setNextCursor] = useState<TrainingRecordPage['nextCursor']>(null);
  const [isLoading, setLoading] = useState(true);
  const [hasFailed, setFailed] = useState(false);
  const newest = useRef<AbortController>(undefined);
  // An action that began under another filter loads the list as well.
  const chosen = useRef(filter);

  const load = useCallback(async (cursor: TrainingRecordPage['nextCursor'] = null) => {
    newest.current?.abort();
    const loading = new AbortController();
    newest.current = loading;
    setLoading(true);
    try {
      const page = await getTrainingRecords(chosen.current, cursor, loading.signal);
      if (loading.signal.aborted) return;
      setRecords((before) => (cursor === null ? page.records : [...before, ...page.records]));
      setNextCursor(page.nextCursor);
      setFailed(false);
    } catch (error) {
      if (!loading.signal.aborted) throw error;
    } finally {
      if (!loading.signal.aborted) setLoading(false);
    }
  }, []);

  useEffect(() => {
    chosen.current = filter;
    load().catch(() => setFailed(true));
    return () => newest.current?.abort();
  }, [filter, load]);

  useWhenConnected(hasFailed, () => void load().catch(() => undefined));

  return { records, filter, setFilter, isLoading, hasFailed, nextCursor, load };
}
