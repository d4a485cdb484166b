/*
 * Shows a live room as a small bar: one large button that leads back, and two more for the
 * microphone and for leaving. What it shows comes from the store, so it needs nothing from the
 * full screen that it replaces. While mounted it keeps a flag on the root element, by which styles
 * can tell that the bar is there.
 */
import { useLayoutEffect } from 'react';
import { leaveRoom } from '@/calls/rooms/engine/leaveRoom';
import { toggleMic } from '@/calls/rooms/engine/mediaControls';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { setLocalPreference } from '@/calls/rooms/roomView';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Avatar } from '@/ui/controls/Avatar';
import { ExpandIcon, HangUpIcon, MicIcon, MicOffIcon, PeopleIcon } from '@/ui/icons';
import { ElapsedTimer } from './ElapsedTimer';
import { RecordingTime } from './RecordingTime';
import './minimizedRoomBar.css';

function Face() {
  const participants = useRoomStore((room) => room.participants);
  const activeSpeaker = useRoomStore((room) => room.activeSpeaker);
  // Ready keys are not enough: a recording takes the mark away. False becomes `undefined`, so that
  // the attribute is absent and does not read "false".
  const isSafe = useRoomStore(({ e2ee, recording }) => e2ee === 'ready' && !recording);
  // The active speaker comes first, then the first person who is not local, then whoever is first
  // at all. Alone in the room one sees oneself, and an empty list gives no avatar.
  const face =
    participants.find(({ identity }) => identity === activeSpeaker) ??
    participants.find(({ isLocal }) => !isLocal) ??
    participants[0];
  return (
    <span className="room-mini-face" data-safe={isSafe || undefined}>
      {face && <Avatar src={face.avatarUrl} name={face.name} size={40} />}
    </span>
  );
}

/** The room goes on here while one does something else in the app, which makes room for it. */
export function MinimizedRoomBar() {
  useLanguage();
  const title = useRoomStore((room) => room.title);
  const micOn = useRoomStore((room) => room.micOn);
  const startedAt = useRoomStore((room) => room.startedAt);
  const count = useRoomStore(({ participants }) => participants.length);
  // A layout effect runs before the browser paints, so the bar and the styles that depend on
  // `data-room-bar` appear together.
  useLayoutEffect(() => {
    const { dataset } = document.documentElement;
    dataset.roomBar = 'on';
    return () => {
      // Deleting removes the attribute altogether. Left behind, it would tell styles of a bar that
      // has gone.
      delete dataset.roomBar;
    };
  }, []);
  return (
    // Its clock would be read out every second.
    <section
      role="status"
      aria-live="off"
      aria-label={translate('Room in progress')}
      className="room-mini"
    >
      <button
        type="button"
        className="room-mini-back"
        aria-label={translate('Return to room')}
        onClick={() => setLocalPreference({ minimized: false })}
      >
        <Face />
        <span className="room-mini-words">
          <b dir="auto">{title || translate('Room')}</b>
          <small>
            <i className="room-mini-live" />
            <em>{translate('Live')}</em>
            <RecordingTime />
            <ElapsedTimer startedAt={startedAt} />
            <span>
              <PeopleIcon size={14} />
              {formatNumber(count)}
            </span>
          </small>
        </span>
        <ExpandIcon size={18} />
      </button>
      <div className="room-mini-row">
        <button
          type="button"
          aria-label={micOn ? translate('Mute microphone') : translate('Unmute microphone')}
          data-off={!micOn || undefined}
          onClick={() => void toggleMic()}
        >
          {micOn ? <MicIcon size={19} /> : <MicOffIcon size={19} />}
        </button>
        <button
          type="button"
          className="room-mini-leave"
          aria-label={translate('Leave room')}
          onClick={() => void leaveRoom()}
        >
          <HangUpIcon size={19} />
          <span>{translate('Leave')}</span>
        </button>
      </div>
    </section>
  );
}
