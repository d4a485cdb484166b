/*
 * Shows the device choice and two switches that hold no state of their own. Each switch is drawn
 * from the room store and passes its change to setLocalPreference as an object with one key, so
 * the other preference is not sent along. RoomDevices gets no props from here.
 */
import { useRoomStore } from '@/calls/rooms/roomStore';
import { setLocalPreference } from '@/calls/rooms/roomView';
import { RoomDevices } from '@/calls/rooms/screen/RoomDevices';
import { translate, useLanguage } from '@/i18n/translate';
import { Switch } from '@/ui/forms/Switch';

/** Devices, and what holds until the room is closed. */
export function RoomSettingsPanel() {
  useLanguage();
  const mirror = useRoomStore((room) => room.mirror);
  const noiseSuppression = useRoomStore((room) => room.noiseSuppression);
  return (
    <>
      <RoomDevices />
      <Switch
        className="room-box"
        label={translate('Mirror my video')}
        description={translate('Only affects how you see yourself.')}
        checked={mirror}
        onChange={(isOn) => setLocalPreference({ mirror: isOn })}
      />
      <Switch
        className="room-box"
        label={translate('Noise suppression')}
        description={translate('Applies the next time your microphone starts.')}
        checked={noiseSuppression}
        onChange={(isOn) => setLocalPreference({ noiseSuppression: isOn })}
      />
    </>
  );
}
