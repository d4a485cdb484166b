import { ensureMemoryGraph } from '@/advisor/memory/buildMap';
import { graphOf } from '@/advisor/memory/currentGraph';
import { installMemory } from '@/advisor/memory/installMap';
import {
  isCurrentFor,
  type MemoryMapSettings,
  useMapState,
  withoutForgottenSince,
} from '@/advisor/memory/mapState';
import type { MemorySnapshot } from '@/advisor/memory/memorySnapshot';
import { isSameScope } from '@/advisor/memory/sources/advisorScope';
import { persistMemorySnapshot } from '@/advisor/memory/storeMap';
import { loadSideMemories } from '@/advisor/memory/syncMap';

/** What the advisor is set to, once that has been read: before, it would go by what nobody has chosen. */
export function readSettings(signal: AbortSignal): Promise<MemoryMapSettings> {
  return new Promise((resolve, reject) => {
    const stop = useMapState.subscribe(look);
    function look() {
      const { settings } = useMapState.getState();
      if (settings?.isReady !== true) return;
      stop();
      resolve(settings);
    }
    signal.addEventListener('abort', () => {
      stop();
      reject(signal.reason);
    });
    look();
  });
}

/** What is remembered of exactly these conversations, with boards and voice notes as they are now. */
export async function memoryOf(
  ids: readonly number[],
  known: MemorySnapshot,
  includeBoards: boolean,
  signal: AbortSignal,
): Promise<MemorySnapshot> {
  const snapshot = isSameScope(ids, known.ids) ? known : await ensureMemoryGraph(true);
  const startedAt = Date.now();
  const { isChanged, ...side } = await loadSideMemories(snapshot, includeBoards, signal);
  signal.throwIfAborted();
  if (!isChanged) return snapshot;
  // Messages may have arrived meanwhile.
  const { inputs, settings } = useMapState.getState();
  const latest = isCurrentFor(inputs, settings) ? inputs : snapshot;
  const installed = installMemory(withoutForgottenSince({ ...latest, ...side }, startedAt));
  void persistMemorySnapshot(installed);
  return { ...installed, graph: await graphOf(installed) };
}
