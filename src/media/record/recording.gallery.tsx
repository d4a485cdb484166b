/*
 * A sample page that opens with the recorder sheet shown and has a button each for the recorder
 * and the camera. What the camera captures is dropped.
 */
import { useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { CameraCapture } from '@/media/camera/CameraCapture';
import { Button } from '@/ui/controls/Button';
import { RecorderSheet } from './RecorderSheet';

/** The recorder, and the camera behind it. */
export default function RecordingSample() {
  useLanguage();
  // One value for both overlays, so that opening one closes the other and they are never open
  // together.
  const [shown, setShown] = useState<'recorder' | 'camera' | null>('recorder');
  const close = () => setShown(null);
  return (
    <main className="app-viewport flex items-center justify-center gap-3">
      <Button onClick={() => setShown('recorder')}>
        {translate('Record voice or video message')}
      </Button>
      <Button onClick={() => setShown('camera')}>{translate('Camera')}</Button>
      <RecorderSheet
        dialogId={7}
        dialogType="channel"
        open={shown === 'recorder'}
        onClose={close}
      />
      <CameraCapture open={shown === 'camera'} onClose={close} onCapture={() => undefined} />
    </main>
  );
}
