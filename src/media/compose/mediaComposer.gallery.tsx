/*
 * Shows the composer with files made on the spot. A small track file is there from the first
 * render, and two painted pictures are put before it once both are ready. Closing empties the
 * list, and an empty list also sets `open` to false.
 */
import { useEffect, useState } from 'react';
import { useLanguage } from '@/i18n/translate';
import { MediaComposer } from './MediaComposer';

const names = {
  en: { photos: ['lake.jpg', 'ridge.jpg'], track: 'route.gpx' },
  fa: { photos: ['دریاچه.jpg', 'کوه.jpg'], track: 'مسیر.gpx' },
};

async function paint(name: string, hue: number): Promise<File> {
  const canvas = new OffscreenCanvas(800, 600);
  const context = canvas.getContext('2d');
  if (context === null) throw new Error('This browser draws nothing.');
  const sky = context.createLinearGradient(0, 0, 0, 600);
  sky.addColorStop(0, `hsl(${hue} 60% 45%)`);
  sky.addColorStop(1, `hsl(${hue + 60} 60% 80%)`);
  context.fillStyle = sky;
  context.fillRect(0, 0, 800, 600);
  return new File([await canvas.convertToBlob({ type: 'image/jpeg' })], name, {
    type: 'image/jpeg',
  });
}

/** Files before they are sent. "Edit image" opens the editor. */
export default function MediaComposerSample() {
  const { photos, track } = names[useLanguage()];
  const [files, setFiles] = useState<readonly File[]>(() => [new File(['<gpx/>'], track)]);
  // The lists in `names` are constants of the module, so `photos` stays the same array between
  // renders and only a change of language starts the painting again.
  useEffect(() => {
    // The hues are 0 and 120, so the pictures are easy to tell apart.
    const painted = photos.map((name, index) => paint(name, index * 120));
    Promise.all(painted).then(
      (added) => setFiles((now) => [...added, ...now]),
      () => undefined,
    );
  }, [photos]);
  return (
    <main className="app-viewport">
      <h1 className="sr-only">{track}</h1>
      <MediaComposer
        open={files.length > 0}
        files={files}
        dialogId={7}
        dialogType="group"
        onClose={() => setFiles([])}
        onAddMore={() => undefined}
      />
    </main>
  );
}
