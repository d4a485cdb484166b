/*
 * Turns an SVG drawing into a JPEG of the wanted size by painting it on a canvas in the browser,
 * and returns it in the shape that a file chooser accepts.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';

export interface Photo {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

/** The middle of one of `sample/photos`, as a camera would store it. */
export async function takePhoto(
  page: Page,
  name: string,
  width: number,
  height: number,
): Promise<Photo> {
  const drawing = readFileSync(new URL(`photos/${name}.svg`, import.meta.url), 'utf8');
  // The function runs in the page and sees nothing of this module, so it gets all it needs as
  // arguments.
  const photo = await page.evaluate(
    async ([svg, wantedWidth, wantedHeight]) => {
      const image = new Image();
      image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
      await image.decode();
      const canvas = document.createElement('canvas');
      canvas.width = wantedWidth;
      canvas.height = wantedHeight;
      const { naturalWidth, naturalHeight } = image;
      // The larger ratio fills the canvas without gaps. A drawing of 1200 by 900 for 900 by 1200
      // is scaled by 4/3 to 1600 by 1200, and start is -350: both sides are cut equally.
      const scale = Math.max(wantedWidth / naturalWidth, wantedHeight / naturalHeight);
      const [shownWidth, shownHeight] = [naturalWidth * scale, naturalHeight * scale];
      const start = (wantedWidth - shownWidth) / 2;
      const top = (wantedHeight - shownHeight) / 2;
      canvas.getContext('2d')?.drawImage(image, start, top, shownWidth, shownHeight);
      return canvas.toDataURL('image/jpeg', 0.8).split(',')[1] ?? '';
    },
    [drawing, width, height] as const,
  );
  return { name: `${name}.jpg`, mimeType: 'image/jpeg', buffer: Buffer.from(photo, 'base64') };
}
