/*
 * Shows one panel at a time, chosen by the store's panel field, where 'none' means closed. A table
 * gives each other value its title and body, and the header's button sets the field back to
 * 'none'.
 */
import { type ReactNode, useRef } from 'react';
import { type RoomFields, useRoomStore } from '@/calls/rooms/roomStore';
import { setPanel } from '@/calls/rooms/roomView';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { usePanelFocus } from '@/ui/overlays/usePanelFocus';
import { RoomInfoPanel } from './RoomInfoPanel';
import { RoomPeoplePanel } from './RoomPeoplePanel';
import { RoomSettingsPanel } from './RoomSettingsPanel';

/**
 * Built once when the module loads, so the titles pass through text() here and through translate()
 * at each render. The Exclude makes the compiler ask for an entry as soon as the panel type gains
 * a value.
 */
const panels: Record<
  Exclude<RoomFields['panel'], 'none'>,
  { title: string; content: ReactNode }
> = {
  people: { title: text('People'), content: <RoomPeoplePanel /> },
  settings: { title: text('Settings'), content: <RoomSettingsPanel /> },
  info: { title: text('Room info'), content: <RoomInfoPanel /> },
};

/**
 * Without a count the number is left out, while a count of 0 is still shown.
 */
function RoomPanelHeader({ title, count }: { title: string; count?: number | undefined }) {
  return (
    <header className="room-panel-head">
      <h2>{title}</h2>
      {count !== undefined && <span>{formatNumber(count)}</span>}
      <IconButton size="lg" label={translate('Close panel')} onClick={() => setPanel('none')}>
        <XIcon />
      </IconButton>
    </header>
  );
}

/** Beside the stage; on narrow screens in its place. */
export function RoomSidePanel() {
  useLanguage();
  const panel = useRoomStore((room) => room.panel);
  const count = useRoomStore(({ participants }) => participants.length);
  const element = useRef<HTMLElement>(null);
  usePanelFocus(element, panel === 'none' ? null : panel);
  // Has to stay below the hooks, since React needs the same hooks in the same order whether the
  // panel is open or closed.
  if (panel === 'none') return null;
  const { title, content } = panels[panel];
  return (
    <aside
      ref={element}
      className="room-panel outline-none"
      aria-label={translate(title)}
      tabIndex={-1}
    >
      <RoomPanelHeader title={translate(title)} count={panel === 'people' ? count : undefined} />
      <div className="room-panel-body">{content}</div>
    </aside>
  );
}
