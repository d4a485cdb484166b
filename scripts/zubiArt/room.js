/*
 * Builds the picture of a loft room as one SVG string, drawn in a view box 700 wide and 420 high.
 * Each part of the room is a fragment with fixed coordinates; the plain constants are put together
 * once when the module loads, the draw functions when the room is drawn. The fragments are joined
 * from back to front, and SVG paints in that order, so a later one covers an earlier one. Fills,
 * the window's clip and the shadows' blur refer by id to the definitions in the first fragment, so
 * an id must be changed in both places.
 */
import { moon, star, stop } from './drawing.js';

const CREAM = '#fff3cf';

/**
 * Spreads the colours evenly from top to bottom: three colours get the stops 0, 0.5 and 1. It
 * needs at least two, as a single one would divide zero by zero.
 */
const gradient = (id, ...colours) =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">${colours
    .map((colour, at) => stop(at / (colours.length - 1), colour))
    .join('')}</linearGradient>`;

/**
 * In the rug, stops only 0.01 apart (0.62 and 0.63, 0.72 and 0.73) make hard edges, which gives a
 * ring instead of a soft blend.
 */
const colours = `<defs>
  ${gradient('wall', '#232a5c', '#4a4685')}${gradient('floor', '#6a5590', '#3d3466')}
  ${gradient('sky', '#10163f', '#3b3f8c', '#9b7fc0')}${gradient('curtain', '#8f7bd0', '#5d4fa3')}
  ${gradient('cloud', '#f4f2ff', '#b3b2e6')}${gradient('wood', '#b98464', '#7a5148')}
  ${gradient('pot', '#e7a06e', '#b2664d')}${gradient('bowl', '#9ec3ff', '#5f7fd6')}
  ${gradient('shade', '#ffe9b5', '#ffc477')}
  <radialGradient id="warm">${stop(0, '#ffd28a', 0.75)}${stop(0.4, '#ffc27a', 0.24)}${stop(1, '#ffc27a', 0)}</radialGradient>
  <radialGradient id="moonlight">${stop(0, '#cfd6ff', 0.5)}${stop(1, '#cfd6ff', 0)}</radialGradient>
  <radialGradient id="rug">${stop(0, '#b6a6f0')}${stop(0.62, '#9a88de')}${stop(0.63, '#c9bdf6')}${stop(0.72, '#c9bdf6')}${stop(0.73, '#8674cb')}${stop(1, '#7462b8')}</radialGradient>
  <radialGradient id="ball" cx=".35" cy=".3">${stop(0, '#ffd9a8')}${stop(1, '#ef8f6b')}</radialGradient>
  <clipPath id="panes"><path d="M222 266V146A128 128 0 0 1 478 146V266Z"/></clipPath>
  <filter id="soft" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="5"/></filter>
</defs>`;

function drawWall() {
  // Multiplying and taking the remainder scatters the stars without chance, so every drawing is
  // the same. Star 8 gets x = 30 + 776 % 680 = 126, y = 20 + 488 % 260 = 248 and size 3 + 2 = 5.
  const stars = Array.from({ length: 38 }, (_, at) =>
    star(30 + ((at * 97) % 680), 20 + ((at * 61) % 260), 3 + (at % 3), CREAM),
  );
  return `<rect width="700" height="420" fill="url(#wall)"/><g opacity=".16">${stars.join('')}</g>`;
}

function drawWindow() {
  const stars = [
    [350, 46, 6],
    [402, 78, 8],
    [436, 122, 5],
    [330, 116, 4],
    [252, 140, 5],
    [380, 134, 4],
    [420, 168, 5],
    [262, 40, 4],
  ].map(([x, y, size]) => star(x, y, size, CREAM));
  // The sky, moon, stars and hills overrun the arch and are cut by the clip path. The frame
  // repeats that same path outside the clipped group, so its stroke hides the cut edge; change
  // both paths together. The arch is a half circle of radius 128 between x 222 and 478, which puts
  // its top at y 18.
  return `<g clip-path="url(#panes)"><rect x="222" y="18" width="256" height="250" fill="url(#sky)"/>
    <circle cx="284" cy="84" r="66" fill="url(#moonlight)"/>${moon(284, 84, 25, CREAM)}${stars.join('')}
    <path d="M222 220C262 190 300 196 340 214C384 184 440 188 478 212V268H222Z" fill="#5b4d96"/>
    <path d="M222 244C280 220 330 236 370 240C420 222 450 230 478 240V268H222Z" fill="#3c3674"/></g>
    <path d="M222 266V146A128 128 0 0 1 478 146V266Z" fill="none" stroke="#8a78c9" stroke-width="11"/>
    <path d="M350 20V266M224 160H476" stroke="#8a78c9" stroke-width="6"/>
    <rect x="206" y="262" width="288" height="13" rx="6" fill="#a391dc"/>`;
}

/**
 * Drawn after the window, so the cloth overlaps both sides of its frame.
 */
const curtains = `<path d="M196 2C214 90 212 190 168 288C190 296 214 294 236 288C244 190 240 90 232 2Z" fill="url(#curtain)"/>
  <path d="M504 2C486 90 488 190 532 288C510 296 486 294 464 288C456 190 460 90 468 2Z" fill="url(#curtain)"/>
  <path d="M210 4C224 90 222 190 194 288M490 4C476 90 478 190 506 288" fill="none" stroke="#4d4191" stroke-width="3" opacity=".5"/>
  <rect x="172" width="356" height="9" rx="4" fill="#b9a8ec"/>`;

/**
 * Coordinates inside the group count from the picture's own corner, so moving it takes only the
 * translate.
 */
const painting = `<g transform="translate(560 62)"><rect width="92" height="72" rx="6" fill="#e6cda6"/>
  <rect x="8" y="8" width="76" height="56" rx="3" fill="#6f86c9"/>
  <path d="M8 64L34 34L52 50L64 40L84 64Z" fill="#4c5ca3"/><circle cx="64" cy="24" r="7" fill="#fff0c2"/></g>`;

/**
 * The wall fills the full height, and the floor covers it from y 300 down to 420.
 */
const floor = `<rect y="300" width="700" height="120" fill="url(#floor)"/>
  <rect y="296" width="700" height="7" fill="#8a78c9" opacity=".75"/>
  <path d="M0 340H700M0 380H700" stroke="#2d2754" stroke-width="1.5" opacity=".3"/>
  <ellipse cx="350" cy="374" rx="206" ry="36" fill="url(#rug)"/>`;

/**
 * The glow reaches 170 units around (92, 150). It tints the wall, the left curtain and the edge of
 * the floor, but not the bed, which is painted later.
 */
const lamp = `<circle cx="92" cy="150" r="170" fill="url(#warm)"/>
  <rect x="89" y="162" width="6" height="140" fill="#d8b48a"/><ellipse cx="92" cy="304" rx="26" ry="6" fill="#d8b48a"/>
  <path d="M70 108H114L132 166H52Z" fill="url(#shade)"/>`;

/**
 * Width and height are radii: the bed's 108 around x 130 gives a shadow from 22 to 238.
 */
const shadow = (x, y, width, height) =>
  `<ellipse cx="${x}" cy="${y}" rx="${width}" ry="${height}" fill="#17133a" opacity=".4" filter="url(#soft)"/>`;

const bed = `${shadow(130, 372, 108, 13)}
  <path d="M40 368C14 364 18 326 48 326C50 300 92 296 104 314C124 292 168 298 172 320C204 312 232 340 214 362C208 372 196 372 186 370Z" fill="url(#cloud)"/>
  <path d="M66 346C90 330 168 330 190 346C184 360 76 360 66 346Z" fill="#8f8ad6" opacity=".45"/>
  <ellipse cx="90" cy="338" rx="30" ry="13" fill="#fff"/>`;

function drawPlant() {
  // A leaf grows from the origin straight up to its tip, then is turned about its root and moved
  // to the pot. For length 100 the width is 26. The minus signs are written into the path, so
  // length must be positive.
  const leaf = ([turn, length, colour]) => {
    const width = length * 0.26;
    return `<path transform="translate(622 262) rotate(${turn})" d="M0 0C${width}-${length * 0.3} ${width * 0.85}-${length * 0.8} 0-${length}C-${width * 0.85}-${length * 0.8}-${width}-${length * 0.3} 0 0Z" fill="${colour}"/>`;
  };
  const leaves = [
    [-52, 74, '#3f8d84'],
    [-22, 100, '#55a693'],
    [10, 108, '#47988b'],
    [40, 88, '#5db59c'],
    [64, 62, '#3f8d84'],
  ];
  // The pot and its rim come after the leaves and hide the point at y 262 where they all meet.
  return `${leaves.map(leaf).join('')}<path d="M594 258H650L642 308H602Z" fill="url(#pot)"/>
    <rect x="590" y="252" width="64" height="12" rx="5" fill="#f0b283"/>`;
}

/**
 * The ball and the star come before the box, which then hides their lower parts.
 */
const toys = `${shadow(614, 384, 66, 9)}<circle cx="592" cy="334" r="17" fill="url(#ball)"/>
  <path d="M577 328Q592 340 608 328" stroke="#fff" stroke-width="4" fill="none" opacity=".75"/>${star(630, 330, 16, CREAM)}
  <path d="M562 340H668L656 382H574Z" fill="url(#wood)"/>
  <path d="M566 354H664M570 368H660" stroke="#5e3b36" stroke-width="3" opacity=".45"/>
  <rect x="557" y="334" width="116" height="11" rx="5.5" fill="#cf9a76"/>`;

function drawBowl() {
  const berries = [
    [474, 374, '#e85a78'],
    [488, 369, '#ff7f92'],
    [503, 372, '#e85a78'],
    [515, 376, '#ff7f92'],
    [495, 378, '#e85a78'],
  ].map(
    ([x, y, colour]) =>
      `<circle cx="${x}" cy="${y}" r="8.5" fill="${colour}"/><circle cx="${x - 2.5}" cy="${y - 3}" r="2" fill="#fff" opacity=".8"/>`,
  );
  // The bowl starts at y 377 and is painted over the berries, so they seem to lie inside it.
  return `${shadow(494, 400, 46, 7)}${berries.join('')}
    <path d="M452 377H536C534 394 522 402 494 402C466 402 454 394 452 377Z" fill="url(#bowl)"/>${star(494, 389, 6, CREAM)}`;
}

/** The loft in which Zubi lives. On narrow screens its sides are cut off, never its floor. */
export const drawRoom = () =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 700 420" preserveAspectRatio="xMidYMax slice">${colours}${drawWall()}${drawWindow()}${curtains}${painting}${floor}${lamp}${bed}${drawPlant()}${toys}${drawBowl()}</svg>\n`;
