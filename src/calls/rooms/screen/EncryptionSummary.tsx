import type { ReactNode } from 'react';
import { translate } from '@/i18n/translate';
import { SecurityIcon, ShieldAlertIcon } from '@/ui/icons';

interface EncryptionSummaryProps {
  isRecording: boolean;
  /** Translated: what holds while the server does not listen. */
  title: string;
  children: ReactNode;
}

/** Who can hear the room. Whoever is about to join reads the same words as those inside. */
export function EncryptionSummary({ isRecording, title, children }: EncryptionSummaryProps) {
  const Icon = isRecording ? ShieldAlertIcon : SecurityIcon;
  return (
    <div className="room-safety" data-warning={isRecording || undefined}>
      <Icon size={20} />
      <div>
        <b>{isRecording ? translate('Server recording · transport encrypted') : title}</b>
        <p>
          {isRecording
            ? translate(
                'While recording, the server receives room media and saves the audio to this chat. End-to-end media encryption resumes when recording stops.',
              )
            : children}
        </p>
      </div>
    </div>
  );
}
