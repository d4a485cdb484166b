/*
 * Draws the bar of a live room. Its buttons read their state from the room store and hand presses
 * on to the engine or to `setPanel` and `setLayout`, so a label follows the store and not the
 * press itself. Only the choice of reactions keeps state of its own, and with it its own handling
 * of Back, outside presses and focus. Engine calls marked `void` are started and not waited for.
 */
import { useEffect, useRef, useState } from 'react';
import { leaveRoom } from '@/calls/rooms/engine/leaveRoom';
import { toggleCam, toggleMic, toggleScreenShare } from '@/calls/rooms/engine/mediaControls';
import { endRoomForAll } from '@/calls/rooms/engine/moderation';
import { toggleRoomRecording } from '@/calls/rooms/engine/recording';
import { sendReaction, toggleHand } from '@/calls/rooms/engine/signals';
import { type RoomFields, useRoomStore } from '@/calls/rooms/roomStore';
import { setLayout, setPanel } from '@/calls/rooms/roomView';
import { CallControlButton } from '@/calls/screen/CallControlButton';
import { canShareScreen } from '@/calls/screen/canShareScreen';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { NativeEmoji } from '@/ui/controls/NativeEmoji';
import {
  EmojiPlusIcon,
  GridIcon,
  HandIcon,
  HangUpIcon,
  MicIcon,
  MicOffIcon,
  MoreHorizontalIcon,
  PeopleIcon,
  RecordIcon,
  ScreenShareIcon,
  SecurityIcon,
  SettingsIcon,
  VideoIcon,
  VideoOffIcon,
} from '@/ui/icons';
import { DropdownMenu, type MenuItem } from '@/ui/overlays/DropdownMenu';

/**
 * Each emoji is also the React key of its button, so none may occur twice.
 */
const roomReactionEmoji = ['💖', '👍', '🎉', '👏', '😂', '😮', '🤔', '👋'];

/**
 * A layout has two whole labels, with and without the tick. `MoreMenu` picks one and translates it
 * on render.
 */
const layouts: readonly { layout: RoomFields['layout']; label: string; chosen: string }[] = [
  { layout: 'grid', label: text('Layout: tiles'), chosen: text('Layout: tiles ✓') },
  { layout: 'speaker', label: text('Layout: spotlight'), chosen: text('Layout: spotlight ✓') },
  { layout: 'auto', label: text('Layout: auto'), chosen: text('Layout: auto ✓') },
];

function MoreMenu() {
  const layout = useRoomStore((room) => room.layout);
  // Ending the room takes both a moderator and a dialog of type "group". Otherwise the entry is
  // left out, not disabled.
  const mayEnd = useRoomStore(
    ({ isModerator, dialogType }) => isModerator && dialogType === 'group',
  );
  const items: (MenuItem | 'separator')[] = [
    { label: translate('People'), icon: <PeopleIcon />, onSelect: () => setPanel('people') },
    ...layouts.map((choice) => ({
      label: translate(choice.layout === layout ? choice.chosen : choice.label),
      icon: <GridIcon />,
      onSelect: () => setLayout(choice.layout),
    })),
    'separator',
    { label: translate('Settings'), icon: <SettingsIcon />, onSelect: () => setPanel('settings') },
    {
      label: translate('Room info & encryption'),
      icon: <SecurityIcon />,
      onSelect: () => setPanel('info'),
    },
  ];
  if (mayEnd) {
    // `items` is built anew on each render, so pushing here does not pile up entries.
    items.push('separator', {
      label: translate('End room for everyone'),
      icon: <HangUpIcon />,
      danger: true,
      onSelect: () => void endRoomForAll(),
    });
  }
  return (
    <DropdownMenu
      items={items}
      trigger={({ ref, toggle, triggerProps }) => (
        <button
          {...triggerProps}
          ref={ref}
          type="button"
          className="call-button"
          aria-label={translate('More options')}
          title={translate('More options')}
          onClick={toggle}
        >
          <MoreHorizontalIcon size={22} />
        </button>
      )}
    />
  );
}

/** Above the panel of the room, which the next press closes. */
const BACK_PRIORITY = 260;

/**
 * Whether the choice is open is local and not one of the panels in the store, so it can lie open
 * together with a panel. Back and choosing an emoji go through `close`, which also returns the
 * focus; a press outside only closes.
 */
function Reactions() {
  const [isOpen, setOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const close = () => {
    setOpen(false);
    // The first button in the box is the one that opens the choice. Without this, focus would be
    // lost together with the emoji button that had it.
    box.current?.querySelector('button')?.focus();
  };
  // With the choice open over the people panel, the first Escape shuts the choice and the second
  // one the panel.
  useBackHandler(isOpen, close, BACK_PRIORITY);
  useEffect(() => {
    if (!isOpen) return;
    const closeOutside = ({ target }: Event) => {
      // The button that opens the choice lies in the box too, so a press on it is left to
      // `onPress`. If it closed here first, the click that follows would open the choice again.
      // Focus is left to whatever was pressed.
      if (!box.current?.contains(target as Node)) setOpen(false);
    };
    // Listens only while the choice is open; the cleanup runs on closing and on unmounting.
    document.addEventListener('pointerdown', closeOutside);
    return () => document.removeEventListener('pointerdown', closeOutside);
  }, [isOpen]);
  return (
    <div ref={box} className="contents">
      <CallControlButton
        icon={EmojiPlusIcon}
        label={translate('Send a reaction')}
        look={isOpen ? 'active' : 'plain'}
        expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <div className="reaction-choice">
          {roomReactionEmoji.map((emoji) => (
            <button
              key={emoji}
              type="button"
              aria-label={translate('React {0}', [emoji])}
              onClick={() => {
                // Choosing sends one reaction and closes, so another one takes opening the choice
                // again.
                sendReaction(emoji);
                close();
              }}
            >
              <NativeEmoji char={emoji} />
            </button>
          ))}
        </div>
      )}
    </div>
  );
}

function RecordButton() {
  const isRecording = useRoomStore(({ recording }) => recording);
  const isSending = useRoomStore(({ recordingSending }) => recordingSending);
  // Matters only while nothing is being recorded: a recording still on its way is named here in
  // place of the offer to start.
  const startLabel = isSending
    ? translate('Sending recording…')
    : translate('Record room on the server');
  return (
    <CallControlButton
      icon={RecordIcon}
      label={isRecording ? translate('Stop recording and send from the server') : startLabel}
      look={isRecording ? 'alert' : 'plain'}
      value={isRecording ? 'send' : 'record'}
      onPress={() => {
        // The button is not disabled while a recording is being sent, but its presses are dropped,
        // so none can be started from here meanwhile.
        if (!isSending) void toggleRoomRecording();
      }}
    />
  );
}

function PeopleButton() {
  // Raised hands go before the head count. With 10 people and 2 hands up this gives 2; with no
  // hand up the 0 falls through `||` and gives 10. Without any people it stays 0, and the sign is
  // left out.
  const count = useRoomStore(
    ({ participants }) =>
      participants.filter(({ handRaised }) => handRaised).length || participants.length,
  );
  const isOpen = useRoomStore(({ panel }) => panel === 'people');
  return (
    <div className="room-bar-people">
      <CallControlButton
        icon={PeopleIcon}
        label={translate('People')}
        look={isOpen ? 'active' : 'plain'}
        expanded={isOpen}
        onPress={() => setPanel('people')}
      >
        {count > 0 && <b data-sign={formatNumber(count)} />}
      </CallControlButton>
    </div>
  );
}

/** What goes out, what happens among the people, and leaving. */
export function RoomControlBar() {
  useLanguage();
  const micOn = useRoomStore((room) => room.micOn);
  const camOn = useRoomStore((room) => room.camOn);
  const isSharing = useRoomStore(({ sharing }) => sharing);
  const isHandUp = useRoomStore(({ handRaised }) => handRaised);
  return (
    <footer className="room-bar">
      <CallControlButton
        icon={micOn ? MicIcon : MicOffIcon}
        label={micOn ? translate('Turn off microphone') : translate('Turn on microphone')}
        look={micOn ? 'plain' : 'alert'}
        onPress={() => void toggleMic()}
      />
      <CallControlButton
        icon={camOn ? VideoIcon : VideoOffIcon}
        label={camOn ? translate('Turn off camera') : translate('Turn on camera')}
        look={camOn ? 'plain' : 'alert'}
        onPress={() => void toggleCam()}
      />
      {canShareScreen() && (
        <CallControlButton
          icon={ScreenShareIcon}
          label={isSharing ? translate('Stop presenting') : translate('Present now')}
          look={isSharing ? 'active' : 'plain'}
          onPress={() => void toggleScreenShare()}
        />
      )}
      <RecordButton />
      <i aria-hidden="true" />
      <CallControlButton
        icon={HandIcon}
        label={isHandUp ? translate('Lower hand') : translate('Raise hand')}
        look={isHandUp ? 'active' : 'plain'}
        onPress={toggleHand}
      />
      <Reactions />
      <PeopleButton />
      <MoreMenu />
      <i aria-hidden="true" />
      <div className="room-bar-end">
        <CallControlButton
          icon={HangUpIcon}
          label={translate('Leave room')}
          look="danger"
          onPress={() => void leaveRoom()}
        />
      </div>
    </footer>
  );
}
