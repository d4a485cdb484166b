import { useEffect, useSyncExternalStore } from 'react';
import { localAiClient } from './localAiClient';
import type { LocalAiState } from './localAiState';

export function useLocalAiState(): LocalAiState {
  useEffect(() => {
    // Without an answer the screen shows that there is no model.
    localAiClient.status().catch(() => undefined);
  }, []);
  return useSyncExternalStore(localAiClient.subscribe, localAiClient.snapshot);
}
