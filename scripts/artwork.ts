/*
 * Draws every icon, splash image and store picture from scripts/logo.svg. Run by hand after a change of the mark, and
 * commit what it writes; the pictures of the app come from the gallery of a running `npm run dev`:
 *   node scripts/artwork.ts [address of the dev server]        (Node 22.18 or newer)
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { chromium, type Page } from '@playwright/test';
import { findChromium } from './chromium.ts';

const devServer = process.argv[2] ?? 'http://localhost:5173';
const publicFolder = new URL('../public/', import.meta.url);
const logo = readFileSync(new URL('logo.svg', import.meta.url), 'utf8');
const ground = '#0a0c10';

/** Width, height and pixels per point of the screens that iOS asks a start-up image for. */
const screens = [
  [375, 667, 2],
  [375, 812, 3],
  [390, 844, 3],
  [393, 852, 3],
  [402, 874, 3],
  [414, 896, 2],
  [414, 896, 3],
  [428, 926, 3],
  [430, 932, 3],
  [440, 956, 3],
  [810, 1080, 2],
  [820, 1180, 2],
  [834, 1194, 2],
  [1024, 1366, 2],
] as const;

function save(name: string, data: Uint8Array): void {
  writeFileSync(new URL(name, publicFolder), data);
  console.log(`${name} ${Math.ceil(data.length / 1024)} KB`);
}

/** The mark alone in a square. `zoom` crops the ground around it, `radius` rounds the corners, both in percent. */
async function icon(page: Page, size: number, { zoom = 100, radius = 0 } = {}): Promise<Buffer> {
  const inset = (128 * (100 - 10_000 / zoom)) / 200;
  const view = `${inset} ${inset} ${128 - 2 * inset} ${128 - 2 * inset}`;
  await page.setViewportSize({ width: size, height: size });
  await page.setContent(
    `<style>body{margin:0}svg{display:block;border-radius:${radius}%}</style>${logo.replace('0 0 128 128', view)}`,
  );
  return page.screenshot({ omitBackground: true });
}

/** An .ico file is a list of pictures, here PNGs, behind a small table of contents. */
function packIco(pictures: readonly { size: number; png: Buffer }[]): Buffer {
  const header = Buffer.alloc(6 + 16 * pictures.length);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(pictures.length, 4);
  let offset = header.length;
  pictures.forEach(({ size, png }, i) => {
    const entry = 6 + 16 * i;
    header.writeUInt8(size, entry);
    header.writeUInt8(size, entry + 1);
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(png.length, entry + 8);
    header.writeUInt32LE(offset, entry + 12);
    offset += png.length;
  });
  return Buffer.concat([header, ...pictures.map(({ png }) => png)]);
}

async function drawWebp(page: Page, size: number): Promise<Buffer> {
  const base64 = await page.evaluate(
    async ([svg, side]) => {
      const image = new Image(side, side);
      image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
      await image.decode();
      const canvas = document.createElement('canvas');
      canvas.width = side;
      canvas.height = side;
      canvas.getContext('2d')?.drawImage(image, 0, 0, side, side);
      return canvas.toDataURL('image/webp', 0.9).split(',')[1] ?? '';
    },
    [logo, size] as const,
  );
  return Buffer.from(base64, 'base64');
}

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();

save('logo.webp', await drawWebp(page, 224));
const small = { zoom: 124, radius: 24 };
const favicons = [];
for (const size of [16, 32, 48]) favicons.push({ size, png: await icon(page, size, small) });
save('favicon.ico', packIco(favicons));
for (const { size, png } of favicons.slice(0, 2)) save(`favicon-${size}.png`, png);
save('apple-touch-icon.png', await icon(page, 180));
for (const size of [192, 512]) {
  save(`icon-${size}.png`, await icon(page, size, { zoom: 112, radius: 24 }));
  save(`maskable-${size}.png`, await icon(page, size));
}

mkdirSync(new URL('splash/', publicFolder), { recursive: true });
for (const [width, height, scale] of screens) {
  const splash = await browser.newPage({
    viewport: { width, height },
    deviceScaleFactor: scale,
  });
  await splash.setContent(
    `<style>body{margin:0;height:100vh;display:grid;place-items:center;background:${ground}}svg{width:88px;border-radius:28%}</style>${logo}`,
  );
  save(`splash/apple-splash-${width * scale}-${height * scale}.png`, await splash.screenshot());
  await splash.close();
}

const pictures = [
  { name: 'narrow-1', width: 360, height: 640, scale: 3, query: 'view=conversation' },
  { name: 'narrow-2', width: 360, height: 640, scale: 3, query: 'view=conversation&open' },
  { name: 'wide-1', width: 1280, height: 720, scale: 1.5, query: 'view=conversation' },
];
mkdirSync(new URL('screenshots/', publicFolder), { recursive: true });
for (const { name, width, height, scale, query } of pictures) {
  const app = await browser.newPage({ viewport: { width, height }, deviceScaleFactor: scale });
  // Flat colours: the grain of the real thing would make these files ten times as large.
  await app.goto(`${devServer}/gallery.html?bare&mode=dark&aurora=false&motion=false&${query}`);
  await app.locator('main').waitFor();
  await app.evaluate(() => document.fonts.ready);
  save(`screenshots/${name}.png`, await app.screenshot());
  await app.close();
}
await browser.close();
