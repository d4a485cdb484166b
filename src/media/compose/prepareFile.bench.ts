/*
 * Measures how long `prepareFile` takes for a large photo, once with default edits and once turned
 * and filtered. Both runs share one generated file, and each adds two rows: the total time, and
 * what `watchPage` reports for the same span.
 */
import { defaultMediaEdits } from '@/media/editor/mediaEdits';
import { type BenchmarkRow, watchPage } from '@/testing/benchmark';
import { defaultComposerFileState, prepareFile } from './prepareFile';

/** A photo of 12 megapixels with as much detail as one of a meadow. */
async function takePhoto(): Promise<File> {
  const canvas = new OffscreenCanvas(4000, 3000);
  const context = canvas.getContext('2d');
  if (context === null) throw new Error('This browser draws nothing.');
  // Random places and colours leave detail that JPEG cannot pack away as it would a flat area, so
  // decoding and encoding have real work to do.
  for (let blade = 0; blade < 60_000; blade += 1) {
    context.fillStyle = `hsl(${80 + Math.random() * 60} 50% ${Math.random() * 80}%)`;
    context.fillRect(Math.random() * 4000, Math.random() * 3000, 6, 60);
  }
  const photo = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 });
  return new File([photo], 'meadow.jpg', { type: 'image/jpeg' });
}

export async function benchPhotos(): Promise<BenchmarkRow[]> {
  const file = await takePhoto();
  const info = { width: 4000, height: 3000, duration: 0 };
  const edited = { ...defaultMediaEdits(), rotation: 90 as const, filter: 'warm' as const };
  const rows: BenchmarkRow[] = [];
  for (const [name, edits] of [
    ['Photo of 12 megapixels: prepared', defaultMediaEdits()],
    ['Photo of 12 megapixels: edited and prepared', edited],
  ] as const) {
    const item = { ...defaultComposerFileState, file, kind: 'image' as const, info, edits };
    const endWatch = watchPage();
    const start = performance.now();
    // The item is built before the clock starts, and the elapsed time is read before `endWatch` is
    // called, so neither counts towards it.
    await prepareFile(item, new AbortController().signal, () => undefined);
    rows.push(
      { name, value: performance.now() - start, unit: 'ms', limit: 1000 },
      { name: '… the page stands still at most', value: endWatch(), unit: 'ms', limit: 100 },
    );
  }
  return rows;
}
