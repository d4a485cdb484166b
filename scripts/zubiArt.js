/*
 * Draws Zubi's room, and Zubi in all stages of its life, from one drawing and a set of measures for each stage, so that
 * it stays the same creature. Run by hand after a change, and commit what it writes to public/assets/zubi:
 *   node scripts/zubiArt.js        (Node 22.18 or newer)
 * Browsers keep these files for a year: pictures that change need another version in their names.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { findChromium } from './chromium.ts';
import { drawCreature, drawEgg, stages } from './zubiArt/drawing.js';
import { drawRoom } from './zubiArt/room.js';

const folder = new URL('../public/assets/zubi/', import.meta.url);

/** Twice the size at which they are shown. */
const HERO = [960, 1200];
const THUMB = [192, 240];

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();

async function save(name, svg, [width, height], quality) {
  const base64 = await page.evaluate(
    async ({ svg, width, height, quality }) => {
      const image = new Image(width, height);
      image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
      await image.decode();
      const canvas = document.createElement('canvas');
      canvas.width = width;
      canvas.height = height;
      canvas.getContext('2d').drawImage(image, 0, 0, width, height);
      return canvas.toDataURL('image/webp', quality).split(',')[1];
    },
    { svg, width, height, quality },
  );
  const data = Buffer.from(base64, 'base64');
  writeFileSync(new URL(`${name}-v2.webp`, folder), data);
  console.log(`${name} ${Math.ceil(data.length / 1024)} KB`);
}

mkdirSync(folder, { recursive: true });
writeFileSync(new URL('loft-v2.svg', folder), drawRoom());
await save('egg-hero', drawEgg(), HERO, 0.86);
await save('egg-thumb', drawEgg(), THUMB, 0.84);
for (const [name, stage] of Object.entries(stages)) {
  await save(`${name}-hero`, drawCreature(stage), HERO, 0.86);
  await save(`${name}-thumb`, drawCreature(stage), THUMB, 0.84);
  // Lies over the first picture while Zubi sleeps, and when it blinks.
  await save(`${name}-asleep`, drawCreature(stage, { onlyClosedEyes: true }), HERO, 0.86);
}
await browser.close();
