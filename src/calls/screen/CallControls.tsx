/*
 * Draws the row of buttons of a call that has left the ringing sheet. Icons, labels and looks are
 * derived from the call store on each render, and presses go to the engine functions, so no button
 * keeps a state of its own that could drift from the call. Only the open quality menu is local,
 * since it concerns nobody but this row.
 */
import { useState } from 'react';
import { useCallStore } from '@/calls/callStore';
import {
  switchCamera,
  toggleAudio,
  toggleScreenShare,
  toggleVideo,
} from '@/calls/engine/callControls';
import { endCall } from '@/calls/engine/liveCall';
import { localDigits, translate } from '@/i18n/translate';
import {
  FlipCameraIcon,
  HangUpIcon,
  MicIcon,
  MicOffIcon,
  QualityIcon,
  ScreenShareIcon,
  VideoIcon,
  VideoOffIcon,
} from '@/ui/icons';
import { CallControlButton } from './CallControlButton';
import { CallQualityMenu } from './CallQualityMenu';
import { canShareScreen } from './canShareScreen';

/** Always in the same order; "End call" closes the row. */
export function CallControls() {
  // Read without a selector, so the row renders again on any change in the store.
  const { callType, audioMuted, videoOff, sharing, videoQuality, audioQuality } = useCallStore();
  // The menu is mounted only while this is true, so it starts anew on the tab of the current call
  // type each time it opens.
  const [isChoosing, setChoosing] = useState(false);
  const isVideo = callType === 'video';
  // An audio call counts as one with its camera off, whatever `videoOff` says: 'audio' with
  // `videoOff` false still gives true. So the button offers to turn the camera on, and the flip
  // button stays away.
  const isCameraOff = !isVideo || videoOff;
  return (
    <>
      {isChoosing && <CallQualityMenu onClose={() => setChoosing(false)} />}
      <div className="call-row">
        <CallControlButton
          icon={audioMuted ? MicOffIcon : MicIcon}
          label={audioMuted ? translate('Unmute') : translate('Mute')}
          look={audioMuted ? 'active' : 'plain'}
          onPress={toggleAudio}
        />
        {!sharing && (
          <CallControlButton
            icon={isCameraOff ? VideoOffIcon : VideoIcon}
            label={isCameraOff ? translate('Turn camera on') : translate('Turn camera off')}
            look={isCameraOff ? 'active' : 'plain'}
            onPress={() => void toggleVideo()}
          />
        )}
        {!sharing && !isCameraOff && (
          <CallControlButton
            icon={FlipCameraIcon}
            label={translate('Flip camera')}
            onPress={() => void switchCamera()}
          />
        )}
        {canShareScreen() && (
          <CallControlButton
            icon={ScreenShareIcon}
            label={sharing ? translate('Stop sharing') : translate('Share screen')}
            look={sharing ? 'active' : 'plain'}
            onPress={() => void toggleScreenShare()}
          />
        )}
        <CallControlButton
          icon={QualityIcon}
          label={translate('Call quality settings')}
          look={isChoosing ? 'active' : 'plain'}
          expanded={isChoosing}
          onPress={() => setChoosing(!isChoosing)}
        >
          {/* A sign, no part of the button's name. */}
          <b dir="ltr" data-sign={localDigits(translate(isVideo ? videoQuality : audioQuality))} />
        </CallControlButton>
        <CallControlButton
          icon={HangUpIcon}
          label={translate('End call')}
          look="danger"
          onPress={endCall}
        />
      </div>
    </>
  );
}
