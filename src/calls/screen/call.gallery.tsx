/*
 * Shows the real call overlay with a made-up call, by patching the shared store and without
 * starting the call engine. Whenever the store is idle, two buttons offer to bring up either state
 * again.
 */
import { useEffect } from 'react';
import { useCallStore } from '@/calls/callStore';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { CallOverlay } from './CallUI';

const isPersian = () => document.documentElement.lang === 'fa';

function show(status: 'incoming' | 'active'): void {
  const name = isPersian() ? 'امید کیانی' : 'Omid Kiani';
  // The start lies 768 seconds back, so the call appears to have run for 12 minutes and 48
  // seconds.
  useCallStore.getState().patch({
    status,
    callType: 'audio',
    peer: { id: 2, name, username: 'omid', avatarUrl: null, publicKey: null, pqPublicKey: null },
    everConnected: true,
    connState: 'connected',
    startedAt: Date.now() - 768_000,
    remoteAudioMuted: true,
    videoOff: true,
  });
}

/** A call that rings, and one with somebody who has muted. Ending it shows the choice. */
export default function CallSample() {
  useLanguage();
  const isIdle = useCallStore(({ status }) => status === 'idle');
  // Opens with the active call, and clears the store on leaving so that the sample call does not
  // linger elsewhere.
  useEffect(() => {
    show('active');
    return () => useCallStore.getState().reset();
  }, []);
  if (!isIdle) return <CallOverlay />;
  return (
    <main className="app-viewport flex items-center justify-center gap-3">
      <Button onClick={() => show('incoming')}>{translate('Incoming audio call')}</Button>
      <Button onClick={() => show('active')}>{translate('Voice call')}</Button>
    </main>
  );
}
