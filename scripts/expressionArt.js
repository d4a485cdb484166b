/*
 * Draws the animated emoji and the GIF cards of public/expressions from the vectors of Noto Emoji (Apache-2.0), whose
 * parts it moves. Run by hand after a change of a motion, and commit what it writes:
 *   npm install --no-save @iconify-json/noto@1 sharp@0.34 svgpath@2
 *   node scripts/expressionArt.js [codes]        (Node 22.18 or newer)
 */
import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import sharp from 'sharp';
import { expressionCatalog } from '../src/expressions/catalogue/builtInExpressions.ts';
import { cardSize, drawCard } from './expressionArt/cards.js';
import { Frame, takeApart } from './expressionArt/drawing.js';
import faces from './expressionArt/faces.js';
import hands from './expressionArt/hands.js';
import things from './expressionArt/things.js';

const MAX_BYTES = 250 * 1024;
/** What an animation should stay below, so that all of them together have 12 MB. */
const GOAL_BYTES = 200 * 1024;
const SIDE = 288;
const LOOP_MS = 2000;
/** Quality and frames: the busiest pictures give up a little sharpness first, then some frames. */
const ATTEMPTS = [
  [80, 40],
  [70, 40],
  [60, 40],
  [50, 40],
  [40, 34],
];
/** Colours, the difference between frames that is left out, and frames: a GIF counts time in 10 ms. */
const CARD_ATTEMPTS = [
  [128, 5, 40],
  [96, 8, 40],
  [64, 10, 40],
  [64, 10, 25],
];
/** Room around the vector of 128 units, for what flies off. */
const ROOM = 9;

const require = createRequire(import.meta.url);
const read = (name) =>
  JSON.parse(readFileSync(require.resolve(`@iconify-json/noto/${name}`), 'utf8'));
const icons = read('icons.json').icons;
const names = read('chars.json');
const motions = { ...faces, ...hands, ...things };
const folder = new URL('../public/expressions/', import.meta.url);

/** The markup of one moment, in the coordinates of the vector. */
function drawMoment(vector, code, t) {
  const frame = new Frame(vector);
  motions[code](frame, t);
  return frame.draw();
}

const picture = (markup, width, height, viewBox) =>
  Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${viewBox}">${markup}</svg>`,
  );

function save(name, data) {
  if (data.length > MAX_BYTES) throw new Error(`${name} has ${Math.ceil(data.length / 1024)} KB.`);
  writeFileSync(new URL(name, folder), data);
  console.log(`${name} ${Math.ceil(data.length / 1024)} KB`);
}

async function makeAnimation(code, vector) {
  const viewBox = `${-ROOM} ${-ROOM} ${128 + 2 * ROOM} ${128 + 2 * ROOM}`;
  const drawFrame = (t) =>
    sharp(picture(drawMoment(vector, code, t), SIDE, SIDE, viewBox))
      .png()
      .toBuffer();
  let data;
  for (const [quality, count] of ATTEMPTS) {
    const frames = await Promise.all(
      Array.from({ length: count }, (_, at) => drawFrame(at / count)),
    );
    data = await sharp(frames, { join: { animated: true } })
      .webp({
        quality,
        alphaQuality: 70,
        effort: 5,
        loop: 0,
        delay: frames.map(() => Math.round(LOOP_MS / count)),
      })
      .toBuffer();
    if (data.length <= GOAL_BYTES) break;
  }
  save(`noto/${code}.webp`, data);
  const still = sharp(await drawFrame(0));
  save(`noto/${code}.png`, await still.png({ palette: true, quality: 90, effort: 10 }).toBuffer());
}

async function makeCard(code, vector) {
  const { width, height } = cardSize;
  const drawFrame = (t) => {
    const markup = drawCard(code, t, drawMoment(vector, code, t));
    return sharp(picture(markup, width, height, `0 0 ${width} ${height}`))
      .png()
      .toBuffer();
  };
  let data;
  for (const [colours, interFrameMaxError, count] of CARD_ATTEMPTS) {
    const frames = await Promise.all(
      Array.from({ length: count }, (_, at) => drawFrame(at / count)),
    );
    const delay = frames.map(() => LOOP_MS / count);
    data = await sharp(frames, { join: { animated: true } })
      .gif({ loop: 0, delay, dither: 0, effort: 10, colours, interFrameMaxError })
      .toBuffer();
    if (data.length <= MAX_BYTES) break;
  }
  save(`gifs/${code}.gif`, data);
  const still = sharp(await drawFrame(0));
  save(`gifs/${code}.png`, await still.png({ palette: true, effort: 10 }).toBuffer());
}

/** For `sha256sum --check`, in the folder of the pictures. */
function writeDigests() {
  const lines = ['noto', 'gifs'].flatMap((part) =>
    readdirSync(new URL(`${part}/`, folder))
      .sort()
      .map((name) => {
        const data = readFileSync(new URL(`${part}/${name}`, folder));
        return `${createHash('sha256').update(data).digest('hex')}  ${part}/${name}`;
      }),
  );
  writeFileSync(new URL('expressionArt/SHA256SUMS', import.meta.url), `${lines.join('\n')}\n`);
}

for (const part of ['noto/', 'gifs/']) mkdirSync(new URL(part, folder), { recursive: true });
const wanted = process.argv.slice(2);
const isWanted = ({ code }) => wanted.length === 0 || wanted.includes(code);
const vectorOf = (code) => takeApart(icons[names[code]].body);
for (const { code } of expressionCatalog.animations.filter(isWanted)) {
  await makeAnimation(code, vectorOf(code));
}
for (const { code } of expressionCatalog.gifs.filter(isWanted))
  await makeCard(code, vectorOf(code));
writeDigests();
