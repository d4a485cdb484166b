import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { settledWithin } from '@/lib/settledWithin';
import { togetherItemsKey, togetherListKey } from '@/tools/together/togetherApi';

const REFRESH_PATIENCE = 3000;

/**
 * Runs one action at a time, and gives whether it has succeeded. What is shown follows it, also where its answer was lost.
 */
export function useTogetherAction(userId: number, dialogId: number) {
  const client = useQueryClient();
  const isRunning = useRef(false);
  const [isBusy, setBusy] = useState(false);
  const [hasFailed, setFailed] = useState(false);

  async function run(action: () => Promise<unknown>): Promise<boolean> {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    setFailed(false);
    const isDone = await action().then(
      () => true,
      () => false,
    );
    const refreshed = [togetherListKey(userId, dialogId), togetherItemsKey(userId)].map(
      (queryKey) => client.invalidateQueries({ queryKey }),
    );
    // Until then, a button stands there for what has just been done.
    if (isDone) await settledWithin(REFRESH_PATIENCE, ...refreshed);
    isRunning.current = false;
    setBusy(false);
    setFailed(!isDone);
    return isDone;
  }
  return { run, isBusy, hasFailed };
}
