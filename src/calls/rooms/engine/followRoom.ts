/*
 * Connects a live room to the two channels that tell of it, its media connection and the server's
 * socket. Media events refresh the participants, play voices and pictures, move the store's status
 * between connected, reconnecting and ended, and tell the room's keys who came and went. Socket
 * events bring key requests and shares, signals and changes of the recording. The handlers belong
 * to one stay and lean on its `ended` signal and its timers to be cleared away.
 */
import { bindServerEvents } from '@/api/socket';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { toast } from '@/ui/overlays/toast';
import { isHidden } from './identities';
import { endStay, type LiveRoom } from './liveRoom';
import type { MediaEvents, MediaSource } from './media/mediaRoom';
import { parseParticipantMetadata, refreshParticipants } from './participants';
import { refreshDevices } from './preview';
import { setEncryption, takeRecording } from './recording';
import { refreshRoomStatus } from './roomStatus';
import { repeatRaisedHand, takeSignal } from './signals';
import { dropElements, showPicture } from './tiles';
import { Voices } from './voices';

/** Where more are there, people come and go all the time. */
const FEW = 12;

/** Time for a newcomer to hear signals. */
const REPEAT_HAND_AFTER = 1000;

/** Most interruptions are over by then, and nobody has noticed. Pictures that stand still longer want a word. */
const NOTICED_AFTER = 2000;

const partings: Readonly<Record<Parameters<MediaEvents['disconnected']>[0], string>> = {
  removed: text('You were removed from the room.'),
  ended: text('The room was ended.'),
  replaced: text('You joined this room from another tab.'),
  lost: text('The connection to the room was lost.'),
};

/**
 * Silent until the store says connected, so those who are found while joining are not announced.
 * The newcomer is already counted: with 11 in `others` the toast shows, with 12 it does not.
 */
function announce({ media }: LiveRoom, identity: string): void {
  const { others } = media;
  const member = others.find((each) => each.identity === identity);
  if (useRoomStore.getState().status !== 'connected' || member === undefined) return;
  if (others.length >= FEW) return;
  const { username } = parseParticipantMetadata(member.metadata, identity);
  toast.info(translate('{0} joined', [member.name || username || translate('Someone')]));
}

function forget(room: LiveRoom, identity: string): void {
  room.raisedHands.delete(identity);
  dropElements(room, identity);
  const { pinned, patch } = useRoomStore.getState();
  if (pinned === identity) patch({ pinned: null });
}

/** They would talk on unheard. */
function tellSwitchedOff(source: MediaSource, isUnplugged: boolean): void {
  if (!isUnplugged) toast.info(text('A moderator turned off your microphone'));
  else if (source === 'microphone') toast.error(text('Microphone unavailable'));
  else toast.error(text('Camera unavailable'));
}

/**
 * Browsers may hold sound back until the user acts. The capture phase hears the press even where a
 * handler below stops it, and the signal takes the listener away if the stay ends first.
 */
function askForPress({ media, ended: signal }: LiveRoom): void {
  toast.info(
    text('Tap anywhere to hear the room'),
    text('Your browser is waiting for a click before playing audio.'),
  );
  const start = () => void media.startAudio();
  document.addEventListener('pointerdown', start, { capture: true, once: true, signal });
}

export function followMedia(room: LiveRoom): void {
  const { patch } = useRoomStore.getState();
  const refresh = () => refreshParticipants(room);
  const voices = new Voices();
  let isBack = false;
  let stopRepeating = () => {};
  let stopWaiting = () => {};
  room.ended.addEventListener('abort', () => voices.stopAll());
  room.media.follow({
    joined: (identity) => {
      refresh();
      // The list is refreshed even for hidden members, but they get no key welcome, no toast and
      // no repeated hand.
      if (isHidden(identity)) return;
      room.keys.welcome(identity);
      if (!isBack) announce(room, identity);
      // Each arrival starts the wait again: three people within a second get one repetition, a
      // second after the last of them.
      stopRepeating();
      stopRepeating = room.after(REPEAT_HAND_AFTER, () => repeatRaisedHand(room));
    },
    left: (identity) => {
      refresh();
      if (isHidden(identity)) return;
      forget(room, identity);
      room.keys.renewAfterDeparture(identity);
    },
    soundArrived: (track) => voices.play(track),
    pictureArrived: (identity, source, track) => showPicture(room, identity, source, track),
    trackGone: (track) => voices.stop(track),
    changed: refresh,
    faltering: () => {
      stopWaiting();
      stopWaiting = room.after(NOTICED_AFTER, () => patch({ status: 'reconnecting' }));
    },
    reconnecting: () => patch({ status: 'reconnecting' }),
    reconnected: () => {
      // The timer has to go first: left running after a break of 1.5 seconds, it would write
      // `reconnecting` over `connected` half a second later.
      stopWaiting();
      patch({ status: 'connected' });
      // Right after this, everybody joins for this device alone: the others have been here all the time.
      isBack = true;
      // A microtask runs when the current synchronous work is done. Joins told within it still
      // find `isBack` set and stay quiet; later ones are announced again.
      queueMicrotask(() => {
        isBack = false;
      });
      void refreshRoomStatus(room);
      // A change that came as the line broke has been given up.
      void setEncryption(room, !useRoomStore.getState().recording);
      refresh();
    },
    disconnected: (why) => {
      // Whoever connects hears of it by the failure.
      if (useRoomStore.getState().status === 'connecting') return;
      void endStay();
      patch({ status: 'ended', error: partings[why] });
    },
    switchedOff: (source, isUnplugged) => {
      if (source !== 'screen') room.chosen.set(source, false);
      tellSwitchedOff(source, isUnplugged);
    },
    undecryptable: (identity, message) => room.keys.repair(identity, message),
    deviceFailed: (message) => toast.error(text('Media device error'), message),
    devicesChanged: () => void refreshDevices(),
    silenced: () => askForPress(room),
  });
}

export function followSignals(room: LiveRoom): void {
  const { keys, dialogId, ended } = room;
  bindServerEvents(
    {
      // Events may have passed by while the socket was away, so the status is asked for anew on
      // connecting.
      connect: () => void refreshRoomStatus(room),
      room_key_request: (request) => keys.takeRequest(request),
      room_key_share: (share) => void keys.takeShare(share),
      room_signal: (signal) => takeSignal(room, signal),
      room_recording: (recording) => {
        if (recording.dialogId === dialogId) void takeRecording(room, recording);
      },
    },
    ended,
  );
}
