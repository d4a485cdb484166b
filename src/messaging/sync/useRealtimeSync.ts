import { useEffect } from 'react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { registeredServerEvents } from '@/api/serverEvents';
import { bindServerEvents, disconnectSocket, isSocketConnected, whenAlive } from '@/api/socket';
import { keepPrekeys } from '@/crypto/upkeep/prekeyUpkeep';
import { keepSenderKeys } from '@/crypto/upkeep/senderKeyUpkeep';
import { onPageEvent, sendPageEvent } from '@/lib/pageEvents';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { readPolledQueries, reloadFailedQueries } from '@/messaging/api/refreshQueries';
import { shareVisibility } from '@/messaging/notifications/visiblePages';
import { flushOutbox } from '@/messaging/outbox/outbox';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { takeUpFiles } from '@/messaging/uploads/takeUpFiles';
import { catchUpSync, receiveSyncEvent } from './catchUpSync';
import { keepConnected, refreshConnectionStatus } from './connection';
import { followNewPeople, loadPresence } from './presenceEvents';

const TYPING_INTERVAL = 2500;

/** Whether the list of conversations is the server's, or on its way from there. */
function isListNew(): boolean {
  const list = queryClient.getQueryState(queryKeys.dialogs);
  if (list?.fetchStatus === 'fetching') return true;
  return list?.status === 'success' && list.dataUpdatedAt > 0 && !list.isInvalidated;
}

/** Follows the server until the signal. */
export function followServer(signal: AbortSignal): void {
  const upkeep = keepSenderKeys(signal);
  keepPrekeys(signal);
  let wasConnected = false;
  const onConnect = () => {
    refreshConnectionStatus();
    void flushOutbox();
    void takeUpFiles();
    void loadPresence();
    // The journal tells what has happened to a list that was read while the page was connecting.
    if (wasConnected || !isListNew()) {
      void dialogListChanged();
    }
    if (wasConnected) readPolledQueries();
    wasConnected = true;
    reloadFailedQueries('OFFLINE', 'SERVER', 'RATE_LIMITED');
    sendPageEvent('osmire:connected');
    void catchUpSync();
    upkeep.run();
  };
  const own = { ...upkeep.events, sync_event: receiveSyncEvent, connect: onConnect };
  const listeners = [own, ...registeredServerEvents()];
  for (const events of listeners) bindServerEvents(events, signal);
  // What waited for keys need not wait for the next connection too.
  onPageEvent('osmire:e2ee-epoch-changed', () => void flushOutbox(), signal);
  const typingTimer = setInterval(usePresenceStore.getState().pruneTyping, TYPING_INTERVAL);
  signal.addEventListener('abort', () => clearInterval(typingTimer));
  whenAlive(() => reloadFailedQueries('OFFLINE'), signal);
  followNewPeople(signal);
  shareVisibility(signal);
  keepConnected(signal);
  void takeUpFiles();
  if (isSocketConnected()) for (const { connect } of listeners) connect?.();
  else void loadPresence();
}

/** The live half of the app, from the mount of the frame to its end. */
export function useRealtimeSync(): void {
  useEffect(() => {
    const frame = new AbortController();
    followServer(frame.signal);
    return () => {
      frame.abort();
      disconnectSocket();
    };
  }, []);
}
