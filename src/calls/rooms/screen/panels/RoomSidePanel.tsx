import type { ReactNode } from 'react';
import { type RoomFields, useRoomStore } from '@/calls/rooms/roomStore';
import { setPanel } from '@/calls/rooms/roomView';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { RoomInfoPanel } from './RoomInfoPanel';
import { RoomPeoplePanel } from './RoomPeoplePanel';
import { RoomSettingsPanel } from './RoomSettingsPanel';

const panels: Record<
  Exclude<RoomFields['panel'], 'none'>,
  { title: string; content: ReactNode }
> = {
  people: { title: text('People'), content: <RoomPeoplePanel /> },
  settings: { title: text('Settings'), content: <RoomSettingsPanel /> },
  info: { title: text('Room info'), content: <RoomInfoPanel /> },
};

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
  if (panel === 'none') return null;
  const { title, content } = panels[panel];
  return (
    <aside className="room-panel" aria-label={translate(title)}>
      <RoomPanelHeader title={translate(title)} count={panel === 'people' ? count : undefined} />
      <div className="room-panel-body">{content}</div>
    </aside>
  );
}
