/*
 * Offers the quality presets for video and voice under two tabs and marks the one that the call
 * store holds. Both lists are brought to one shape, with a `choose` that calls the matching engine
 * setter, so a single run of buttons serves either tab. A press applies the preset and then closes
 * the menu through `onClose`, as the parent decides whether it is there.
 */
import { useId, useState } from 'react';
import { useCallStore } from '@/calls/callStore';
import { setCallAudioQuality, setCallVideoQuality } from '@/calls/engine/callControls';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { TabBar } from '@/ui/controls/TabBar';
import { CheckIcon, XIcon } from '@/ui/icons';
import { audioQualityPresets, videoQualityPresets } from './callQualityPresets';

/**
 * The tabs are told apart by identity, as in `tab === videoTab`. They are made once out here,
 * because objects made anew on each render would no longer equal the one kept in state.
 */
const videoTab = { id: 'video', label: text('Video') };
const voiceTab = { id: 'audio', label: text('Voice') };
const tabs = [videoTab, voiceTab];

export function CallQualityMenu({ onClose }: { onClose: () => void }) {
  const { callType, videoQuality, audioQuality } = useCallStore();
  // Only the first tab follows the call. If `callType` changes while the menu is open, the tab
  // stays.
  const [tab, setTab] = useState(callType === 'video' ? videoTab : voiceTab);
  const listId = useId();
  const isVideo = tab === videoTab;
  const chosen = isVideo ? videoQuality : audioQuality;
  const choices = isVideo
    ? videoQualityPresets.map((preset) => ({
        ...preset,
        choose: () => setCallVideoQuality(preset.value),
      }))
    : audioQualityPresets.map((preset) => ({
        ...preset,
        choose: () => setCallAudioQuality(preset.value),
      }));
  return (
    <div role="dialog" aria-label={translate('Quality settings')} className="call-menu">
      <header>
        <h2>{translate('Call Quality Settings')}</h2>
        <IconButton label={translate('Close')} onClick={onClose}>
          <XIcon />
        </IconButton>
      </header>
      <TabBar
        label={translate('Quality settings')}
        tabs={tabs}
        selected={tab}
        onSelect={setTab}
        controls={listId}
      />
      <div id={listId} role="tabpanel" aria-label={translate(tab.label)}>
        {choices.map(({ value, label, description = '', sign, choose }) => (
          <button
            key={value}
            type="button"
            className="call-preset"
            aria-pressed={value === chosen}
            onClick={() => {
              choose();
              onClose();
            }}
          >
            <span>
              <b>{translate(label)}</b>
              <small>{sign ?? translate(description)}</small>
            </span>
            {value === chosen && <CheckIcon size={18} />}
          </button>
        ))}
      </div>
    </div>
  );
}
