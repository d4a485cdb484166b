/*
 * Ties the call store to the page: starts the call engine, rings while a call comes in, and draws
 * the overlay into the body unless the store is idle. The overlay shows the ringing sheet for an
 * incoming call and the call view for any other state. It also owns the timer that hides the
 * controls over a picture, and passes it down to the view.
 */
import { useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useCallStore } from '@/calls/callStore';
import { useCallsHeard } from '@/calls/callsHeard';
import { initCallEngine } from '@/calls/engine/callEngine';
import { notifyOfRinging } from '@/calls/ringingNotification';
import { startRingtone, stopRingtone } from '@/calls/ringtone';
import type { CallReference } from '@/contract/calls';
import { useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { CallView } from './CallView';
import { IncomingCallSheet } from './IncomingCallSheet';
import { useOverlay } from './useOverlay';
import './call.css';

const BACK_PRIORITY = 1000;
const HIDE_AFTER = 4500;

/** `missed`: a call that began to ring before this was there. */
export function CallUI({ missed }: { missed: CallReference | null }) {
  const status = useCallStore((call) => call.status);
  useEffect(() => {
    const leave = initCallEngine(missed);
    // Set once the engine has started. On the way out both flags are cleared before the engine is
    // left.
    useCallsHeard.setState({ isHeard: true });
    return () => {
      useCallsHeard.setState({ isWanted: false, isHeard: false });
      leave();
    };
  }, [missed]);
  useEffect(() => {
    // Any change away from 'incoming', be it an answer, a refusal or an unmount, runs the cleanup,
    // which ends the sound and the notification together.
    if (status !== 'incoming') return;
    startRingtone();
    const ringing = new AbortController();
    void notifyOfRinging(ringing.signal);
    return () => {
      stopRingtone();
      ringing.abort();
    };
  }, [status]);
  return status === 'idle' ? null : createPortal(<CallOverlay />, document.body);
}

/** Visible for some seconds after each `show`, and always while they `stay`. */
function useControls(stay: boolean) {
  // Null alone means hidden, so the 0 counts as shown from the first render.
  const [shownAt, setShownAt] = useState<number | null>(0);
  const isShown = stay || shownAt !== null;
  useEffect(() => {
    if (stay || shownAt === null) return;
    // Each `show` stores a new time, which runs the effect again and restarts the wait: shown at 0
    // and again at 3000 ms, the controls hide at 7500 ms.
    const timer = setTimeout(() => setShownAt(null), HIDE_AFTER);
    return () => clearTimeout(timer);
  }, [stay, shownAt]);
  const show = () => setShownAt(Date.now());
  return { isShown, show, toggle: () => (isShown ? setShownAt(null) : show()) };
}

export function CallOverlay() {
  useLanguage();
  const overlay = useRef<HTMLDivElement>(null);
  const status = useCallStore((call) => call.status);
  const showsPicture = useCallStore(
    ({ callType, remoteStream, remoteVideoOff }) =>
      callType === 'video' && !remoteVideoOff && Boolean(remoteStream?.getVideoTracks().length),
  );
  // Controls may hide only in an active call with a picture; at all other times they stay.
  const controls = useControls(status !== 'active' || !showsPicture);
  // Back never leaves a call, nor ends it.
  useBackHandler(true, controls.show, BACK_PRIORITY);
  useOverlay(overlay, status);

  return (
    <div ref={overlay} tabIndex={-1} className="call-overlay">
      {status === 'incoming' ? (
        <IncomingCallSheet />
      ) : (
        <CallView showsPicture={showsPicture} controls={controls} />
      )}
    </div>
  );
}
