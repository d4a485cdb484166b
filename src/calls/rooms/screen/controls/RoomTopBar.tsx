/*
 * Draws the head of a live room from the store: title, clocks, connection, encryption, raised
 * hands and people. The badge follows the state of the encryption key until the server records,
 * which then takes its place. Minimizing also sets the panel to "none" in the same patch, so the
 * room does not come back with the old panel open.
 */
import { useRoomStore } from '@/calls/rooms/roomStore';
import { setPanel } from '@/calls/rooms/roomView';
import { text } from '@/i18n/text';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import {
  CollapseIcon,
  HandIcon,
  type IconComponent,
  PeopleIcon,
  SecurityIcon,
  ShieldAlertIcon,
  SignalOffIcon,
} from '@/ui/icons';
import { ElapsedTimer } from './ElapsedTimer';
import { RecordingTime } from './RecordingTime';

/**
 * `label` stands in the badge and `detail` in its tooltip; `EncryptionBadge` translates both on
 * render. A look without an `icon` gets `ShieldAlertIcon`.
 */
interface BadgeLook {
  label: string;
  detail: string;
  look: 'safe' | 'warning' | 'danger';
  icon?: IconComponent;
}

const waiting = text('Waiting for the room key');
/**
 * Keyed by the store's own type, so a new encryption state does not compile until it has a badge
 * here.
 */
const badges: Record<ReturnType<typeof useRoomStore.getState>['e2ee'], BadgeLook> = {
  ready: {
    label: text('Encrypted'),
    detail: text('End-to-end encrypted'),
    look: 'safe',
    icon: SecurityIcon,
  },
  rotating: { label: text('Renewing key'), detail: waiting, look: 'warning' },
  pending: { label: text('Securing…'), detail: waiting, look: 'warning' },
  unsupported: { label: text('Unencrypted'), detail: waiting, look: 'danger' },
};

function EncryptionBadge() {
  const e2ee = useRoomStore((room) => room.e2ee);
  const isRecording = useRoomStore(({ recording }) => recording);
  // Recording outranks the key: even with `e2ee` at `ready` the badge reads "Server recording" and
  // looks like a warning, not safe. With `unsupported` it looks like danger. Neither brings an
  // icon, so the default applies.
  const {
    label,
    detail,
    look,
    icon: Icon = ShieldAlertIcon,
  }: BadgeLook = isRecording
    ? {
        label: text('Server recording'),
        detail: text('Server recording · transport encrypted'),
        look: e2ee === 'unsupported' ? 'danger' : 'warning',
      }
    : badges[e2ee];
  return (
    <span className="room-state" data-look={look} title={translate(detail)}>
      <Icon size={16} />
      {translate(label)}
    </span>
  );
}

/** What the room is called, for how long one is in it, and who can hear it. */
export function RoomTopBar() {
  useLanguage();
  const title = useRoomStore((room) => room.title);
  const startedAt = useRoomStore((room) => room.startedAt);
  const count = useRoomStore(({ participants }) => participants.length);
  // At 0 the visible sign goes away, but the `status` element for screen readers stays mounted and
  // empty, so that the next raised hand is announced as a change. The visible sign is hidden from
  // them, or the number would be read twice.
  const hands = useRoomStore(
    ({ participants }) => participants.filter(({ handRaised }) => handRaised).length,
  );
  const panel = useRoomStore((room) => room.panel);
  const isReconnecting = useRoomStore(({ status }) => status === 'reconnecting');
  return (
    <header className="room-top">
      <div className="room-title">
        <h1 dir="auto">{title || translate('Room')}</h1>
        <small>
          <ElapsedTimer startedAt={startedAt} />
          <RecordingTime />
          {isReconnecting && (
            <span role="status" className="room-warning">
              <SignalOffIcon size={14} />
              {translate('Reconnecting…')}
            </span>
          )}
        </small>
      </div>
      <IconButton
        size="lg"
        label={translate('Minimize to chat')}
        onClick={() => useRoomStore.getState().patch({ minimized: true, panel: 'none' })}
      >
        <CollapseIcon />
      </IconButton>
      <EncryptionBadge />
      {/* The small tiles beside a shared screen show no hands. */}
      <span role="status" className="sr-only">
        {hands > 0 && translate(plural(hands, '{0} raised hand', '{0} raised hands'), [hands])}
      </span>
      {hands > 0 && (
        <span className="room-warning font-semibold" aria-hidden="true">
          <HandIcon size={18} />
          {formatNumber(hands)}
        </span>
      )}
      <button
        type="button"
        className="room-people"
        aria-label={translate('People, {0}', [count])}
        aria-expanded={panel === 'people'}
        onClick={() => setPanel('people')}
      >
        <PeopleIcon size={19} />
        {formatNumber(count)}
      </button>
    </header>
  );
}
