/*
 * Draws a select for each kind of media device from the lists in the store and passes a choice to
 * selectDevice. The kinds table ties a browser's device kind to its icon, its label and its two
 * store fields, and RoomDevices walks it in order. The lobby shows icons and skips empty kinds;
 * elsewhere an empty kind stays visible, but disabled.
 */
import { selectDevice } from '@/calls/rooms/engine/devices';
import { type RoomDevices as Devices, useRoomStore } from '@/calls/rooms/roomStore';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { FormField } from '@/ui/forms/FormField';
import { type IconComponent, MicIcon, SpeakerIcon, VideoIcon } from '@/ui/icons';

/**
 * The labels stay untranslated here, because the table is built once on loading, while translate
 * runs at each render.
 */
const kinds = [
  {
    kind: 'audioinput',
    Icon: MicIcon,
    label: text('Microphone'),
    list: 'audioInputs',
    chosen: 'audioInputId',
  },
  {
    kind: 'audiooutput',
    Icon: SpeakerIcon,
    label: text('Speaker'),
    list: 'audioOutputs',
    chosen: 'audioOutputId',
  },
  {
    kind: 'videoinput',
    Icon: VideoIcon,
    label: text('Camera'),
    list: 'videoInputs',
    chosen: 'videoInputId',
  },
] as const satisfies readonly {
  /**
   * Checks the table without widening it: devices[list] is still known to be a list and
   * devices[chosen] an id or null, and a misspelt field does not compile.
   */
  kind: MediaDeviceKind;
  Icon: IconComponent;
  label: string;
  list: keyof Devices;
  chosen: keyof Devices;
}[];

interface DeviceSelectProps {
  /** Translated. */
  label: string;
  chosenId: string | null;
  devices: readonly MediaDeviceInfo[];
  onChange: (deviceId: string) => void;
}

/**
 * Whatever is passed beyond the four named props reaches the select through rest. It is spread
 * first, so the attributes written after it win.
 */
function DeviceSelect({ label, chosenId, devices, onChange, ...rest }: DeviceSelectProps) {
  const isEmpty = devices.length === 0;
  // The chosen device may have been unplugged. With 'b' chosen and only 'a' and 'c' in the list,
  // the select shows 'a'; this changes the display alone and does not call onChange.
  const isThere = devices.some(({ deviceId }) => deviceId === chosenId);
  return (
    <select
      {...rest}
      className="field"
      // Devices have English names: in Persian, their beginnings would be cut off.
      dir="auto"
      aria-label={label}
      disabled={isEmpty}
      value={(isThere ? chosenId : devices[0]?.deviceId) ?? ''}
      onChange={({ target }) => onChange(target.value)}
    >
      {isEmpty && <option value="">{translate('No devices found')}</option>}
      {devices.map((device, index) => (
        // Before somebody has given access, devices have neither a name nor an id.
        <option key={device.deviceId || index} value={device.deviceId}>
          {device.label || translate('{0} {1}', [label, index + 1])}
        </option>
      ))}
    </select>
  );
}

/** Which microphone, speaker and camera serve. The lobby leaves out what there is none of. */
export function RoomDevices({ isLobby = false }: { isLobby?: boolean }) {
  const devices = useRoomStore((room) => room.devices);
  return kinds.map(({ kind, Icon, label, list, chosen }) => {
    if (isLobby && devices[list].length === 0) return null;
    const select = (
      <DeviceSelect
        key={kind}
        label={translate(label)}
        chosenId={devices[chosen]}
        devices={devices[list]}
        onChange={(deviceId) => void selectDevice(kind, deviceId)}
      />
    );
    if (isLobby) {
      return (
        // A headset has the same name as microphone and as speaker.
        <div key={kind} className="room-device">
          <Icon size={18} />
          {select}
        </div>
      );
    }
    return (
      <FormField key={kind} label={translate(label)}>
        {select}
      </FormField>
    );
  });
}
