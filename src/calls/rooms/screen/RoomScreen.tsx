/*
 * Draws the room by its status in the store: a dialog over the app with the lobby, the live room
 * or its ending, or a small bar while a live room is minimized. `views` turns the status into one
 * of three views, and the view picks the content, what Back does and how the room steps aside. An
 * ending that comes while minimized closes by itself, with a toast if there is an error to tell.
 */
import { useEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { closeRoomScreen } from '@/calls/rooms/engine/leaveRoom';
import { cancelLobby } from '@/calls/rooms/engine/lobby';
import { type RoomStatus, useRoomStore } from '@/calls/rooms/roomStore';
import { useOverlay } from '@/calls/screen/useOverlay';
import { translate, useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { toast } from '@/ui/overlays/toast';
import { MinimizedRoomBar } from './controls/MinimizedRoomBar';
import { RoomControlBar } from './controls/RoomControlBar';
import { RoomReactionsOverlay } from './controls/RoomReactionsOverlay';
import { RoomTopBar } from './controls/RoomTopBar';
import { RoomSidePanel } from './panels/RoomSidePanel';
import { RoomEndedScreen } from './RoomEndedScreen';
import { RoomLobby } from './RoomLobby';
import { RoomStage } from './stage/RoomStage';
import '@/calls/screen/call.css';
import './room.css';

/** Above every dialog, which lie under the room; below menus, which open over it. */
const BACK_PRIORITY = 250;

type RoomView = 'lobby' | 'live' | 'ended';

/**
 * `connecting` stays with the lobby and `reconnecting` with the live room, so neither passing
 * state swaps the screen.
 */
const views: Record<RoomStatus, RoomView> = {
  idle: 'lobby',
  lobby: 'lobby',
  connecting: 'lobby',
  connected: 'live',
  reconnecting: 'live',
  ended: 'ended',
  error: 'ended',
};

/** Back and Escape close a panel, the lobby, and what tells that a room is over. They never leave a room. */
const goBack: Record<RoomView, () => void> = {
  lobby: cancelLobby,
  // With no panel open this changes nothing, but the press is still taken here and does not go on
  // to the screen below.
  live: () => useRoomStore.getState().patch({ panel: 'none' }),
  ended: closeRoomScreen,
};

/** Whoever opens a conversation from the news above a room has it in its small bar. */
const stepAside: Record<RoomView, () => void> = {
  ...goBack,
  // Only the live room differs from `goBack`: it shrinks and goes on, while a lobby is cancelled
  // and an ending closed.
  live: () => useRoomStore.getState().patch({ minimized: true }),
};

function LiveRoom() {
  const isPanelOpen = useRoomStore(({ panel }) => panel !== 'none');
  return (
    <>
      <RoomTopBar />
      <div className="room-middle" data-panel={isPanelOpen || undefined}>
        <div className="room-column">
          <RoomStage />
          <RoomReactionsOverlay />
        </div>
        <RoomSidePanel />
      </div>
      <RoomControlBar />
    </>
  );
}

function RoomOverlay() {
  useLanguage();
  const overlay = useRef<HTMLDivElement>(null);
  const view = useRoomStore(({ status }) => views[status]);
  useOverlay(overlay, view, stepAside[view]);
  useBackHandler(true, goBack[view], BACK_PRIORITY);
  return (
    <div
      ref={overlay}
      role="dialog"
      aria-modal="true"
      aria-label={translate('Room')}
      tabIndex={-1}
      className="room"
    >
      {view === 'lobby' && <RoomLobby />}
      {view === 'live' && <LiveRoom />}
      {view === 'ended' && <RoomEndedScreen />}
    </div>
  );
}

export function RoomScreen() {
  const view = useRoomStore(({ status }) => views[status]);
  const isMinimized = useRoomStore(({ minimized }) => minimized);
  const isOverUnseen = isMinimized && view === 'ended';
  // The toast and the closing change state outside this component, so they wait for an effect and
  // do not happen during render. The dependency is a boolean, so other changes in the store do not
  // repeat them.
  useEffect(() => {
    if (!isOverUnseen) return;
    const { error } = useRoomStore.getState();
    // Whoever has left by themselves knows.
    if (error !== null) toast.info(error);
    closeRoomScreen();
  }, [isOverUnseen]);
  // Nothing is drawn until the closing goes through, or the ending would flash up.
  if (isOverUnseen) return null;
  return createPortal(
    isMinimized && view === 'live' ? <MinimizedRoomBar /> : <RoomOverlay />,
    document.body,
  );
}
