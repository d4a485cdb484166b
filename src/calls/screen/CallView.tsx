/*
 * Lays out a call that is under way or being placed: the other's picture or their face, the own
 * picture, the state in words and the controls. `CallView` reads the whole call from the store and
 * hands it to small pure functions, which turn the status and the connection into one phrase. That
 * phrase appears under the face, or in the header when a picture takes the face's place. Sound has
 * its own element, which stays mounted whichever of the two is shown.
 */
import { useRef } from 'react';
import { type CallState, useCallStore } from '@/calls/callStore';
import { translate } from '@/i18n/translate';
import { useConnectionStatusStore } from '@/messaging/store/connectionStatusStore';
import { classNames } from '@/ui/classNames';
import { Avatar } from '@/ui/controls/Avatar';
import { MicOffIcon, SecurityIcon } from '@/ui/icons';
import { CallAudioSink } from './CallAudioSink';
import { CallBackdrop } from './CallBackdrop';
import { CallControls } from './CallControls';
import { CallVideo } from './CallVideo';
import { ConnectionQualityBars } from './ConnectionQualityBars';
import { useAudioLevel } from './useAudioLevel';
import { useCallDuration } from './useCallDuration';

interface CallViewProps {
  /** The other's camera or screen, in the place of their face. */
  showsPicture: boolean;
  /**
   * Comes from `CallUI`: `show` starts the wait anew, `toggle` serves the press on the picture.
   */
  controls: { isShown: boolean; show: () => void; toggle: () => void };
}

/**
 * True when a call that was once connected has lost its link. With 'active', `everConnected` and
 * 'failed' it is true; the same 'failed' before the first connection is left to `isConnecting`.
 */
function isReconnecting({ status, everConnected, connState }: CallState): boolean {
  const isDown = ['disconnected', 'failed', 'connecting'].includes(connState);
  return status === 'active' && everConnected && isDown;
}

/**
 * The counterpart for a link that has never stood. It needs a status other than 'active' or no
 * earlier connection, while `isReconnecting` needs the opposite of both, so the two are never true
 * together.
 */
function isConnecting({ status, everConnected, connState }: CallState): boolean {
  return connState !== 'connected' && (status !== 'active' || !everConnected);
}

/**
 * Picks one phrase, the first that fits. Trouble with the link comes before the duration, or a
 * running clock would hide it: a call with a duration whose link fails reads "Reconnecting…".
 */
function describeState(call: CallState, duration: string, isOffline: boolean): string {
  if (call.status === 'outgoing') {
    // Nothing rings before the server knows of the call.
    return isOffline && call.callId === null ? translate('Connecting…') : translate('Ringing…');
  }
  if (isReconnecting(call)) return translate('Reconnecting…');
  if (isConnecting(call)) return translate('Connecting…');
  // An empty duration falls through to the plain word.
  return duration || translate('Connected');
}

function PersonView({ call, state }: { call: CallState; state: string }) {
  const { status, peer, remoteStream, remoteRev, remoteAudioMuted } = call;
  const glow = useRef<HTMLSpanElement>(null);
  const isActive = status === 'active';
  // The level is wanted only in an active call whose other side is not muted. `remoteRev` goes
  // along because a track can join the same stream object, which comparing streams would miss.
  useAudioLevel(glow, remoteStream, isActive && !remoteAudioMuted, remoteRev);
  // "Omid Kiani" becomes "Omid". Without a peer this is undefined, and for an empty name it is
  // empty; both lead to the wording without a name.
  const firstName = peer?.name.split(' ')[0];
  return (
    <>
      <CallBackdrop />
      <div className="call-face">
        <span ref={glow} className="call-glow" data-connecting={isConnecting(call)}>
          <Avatar src={peer?.avatarUrl} name={peer?.name} size={148} />
        </span>
        <h1 dir="auto">{peer?.name || translate('Unknown')}</h1>
        <p role="status" className={classNames(isReconnecting(call) && 'call-warning')}>
          {state}
        </p>
        {isActive && remoteAudioMuted && (
          <span className="call-pill call-pill-quiet">
            <MicOffIcon size={15} />
            {firstName ? translate('{0} muted', [firstName]) : translate('They muted')}
          </span>
        )}
      </div>
    </>
  );
}

function OwnPicture({ call }: { call: CallState }) {
  const { localStream, callType, videoOff, sharing, cameraFacing } = call;
  // Nothing of one's own is shown in an audio call, before there is a local stream, or with the
  // video off.
  if (callType !== 'video' || localStream === null || videoOff) return null;
  // A stream may carry sound alone. The frame then stays without a video in it. The front camera
  // is mirrored as one expects of a mirror, but not while sharing, where text would read
  // backwards.
  const hasCamera = localStream.getVideoTracks().length > 0;
  return (
    <div className="call-self">
      {hasCamera && <CallVideo stream={localStream} mirror={cameraFacing === 'user' && !sharing} />}
      {sharing && <span className="call-self-note">{translate('Sharing screen')}</span>}
    </div>
  );
}

export function CallView({ showsPicture, controls }: CallViewProps) {
  const call = useCallStore();
  const { status, callType, peer, remoteStream, remoteRev, everConnected, netQuality } = call;
  const duration = useCallDuration(call.startedAt);
  // The connection of the messaging store, not that of the call in `connState`. It changes the
  // wording only for an outgoing call that has no id yet.
  const isOffline = useConnectionStatusStore((connection) => connection.status !== 'connected');
  const state = describeState(call, duration, isOffline);
  const name = peer?.name || translate('Unknown');
  // Guards what makes sense only after an answer: the touch area over the picture, the quality
  // bars and the duration pill.
  const isActive = status === 'active';
  return (
    <div
      role="dialog"
      aria-modal="true"
      aria-label={
        callType === 'video'
          ? translate('video call with {0}', [name])
          : translate('audio call with {0}', [name])
      }
      className="call"
      data-controls={controls.isShown ? 'shown' : 'hidden'}
    >
      <CallAudioSink stream={remoteStream} revision={remoteRev} />
      {showsPicture ? (
        <CallVideo stream={remoteStream} isWhole={call.remoteSharing} />
      ) : (
        <PersonView call={call} state={state} />
      )}
      {isActive && showsPicture && (
        <button
          type="button"
          className="call-touch"
          aria-label={
            controls.isShown ? translate('Hide call controls') : translate('Show call controls')
          }
          onClick={controls.toggle}
        />
      )}
      <header className="call-top">
        {showsPicture && (
          <span className="call-who">
            <b dir="auto">{name}</b>
            <small className={classNames(isReconnecting(call) && 'call-warning')}>{state}</small>
          </span>
        )}
        <span className="call-pill">
          <SecurityIcon size={16} />
          {isActive && everConnected && (
            <ConnectionQualityBars quality={isReconnecting(call) ? 'poor' : netQuality} />
          )}
        </span>
      </header>
      <OwnPicture call={call} />
      {showsPicture && isReconnecting(call) && (
        <span role="status" className="call-pill call-notice call-warning">
          {translate('Reconnecting…')}
        </span>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: nothing but the focus of its buttons */}
      <footer className="call-foot" onFocus={controls.show}>
        {isActive && !showsPicture && duration && (
          <span className="call-pill call-pill-quiet" aria-hidden="true">
            {duration}
          </span>
        )}
        <CallControls />
      </footer>
    </div>
  );
}
