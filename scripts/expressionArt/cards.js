/*
 * Composes one frame of a GIF card as SVG markup: a coloured ground, a lighter disc, the given art
 * in the middle and twelve small drawings circling it. The table gives each emoji code its two
 * colours and a pair of drawings, the first for the inner ring, the second for the outer.
 * Everything depends on the moment t alone, so a frame can be drawn in any order.
 */
import { dot, heart, loop, spark, tear } from './motions.js';

const WIDTH = 320;
const HEIGHT = 240;
export const cardSize = { width: WIDTH, height: HEIGHT };

const gold = (where) => spark({ ...where, color: '#ffe45c' });
const white = (where) => spark({ ...where, color: '#fff' });
const confettiColors = ['#ffe45c', '#ff6f91', '#5ee6c5', '#fff'];
const confetti = (where, at) =>
  dot({ ...where, size: where.size * 1.3, color: confettiColors[at % 4] });
/**
 * Returns a drawing function for a path centred on 0,0, since it is scaled about that point and
 * then moved into place.
 */
const stroke =
  (path, color) =>
  ({ x, y, size }) =>
    `<path d="${path}" transform="translate(${x} ${y})scale(${size})" fill="none" stroke="${color}" stroke-width="4.5" stroke-linecap="round" stroke-linejoin="round"/>`;
const zed = stroke('M-6-7H6L-6 7H6', '#b9c6ff');
const question = stroke('M-5-5a5.5 5.5 0 1 1 7.5 5.1Q0 1.5 0 4M0 10v.1', '#fff6c9');
const bolt = ({ x, y, size }) =>
  `<path d="M3-12L-7 2H-1L-3 12L7-3H1z" transform="translate(${x} ${y})scale(${size})" fill="#ffe45c"/>`;

/** Ground, a lighter tone of it, and what circles around the art. */
const cards = {
  '1f602': ['#5546d1', '#6657e6', [gold, confetti]],
  '1f60d': ['#e8487c', '#f5618f', [heart, white]],
  '1f62d': ['#2f62c9', '#4276dd', [tear, tear]],
  '1f92f': ['#262a5c', '#353a78', [gold, confetti]],
  '1f44d': ['#0f8f7d', '#1fa591', [gold, white]],
  '1f64f': ['#6c3fb5', '#7f52ca', [gold, white]],
  '1f389': ['#2c4fc4', '#3f64da', [confetti, confetti]],
  '1f60e': ['#e2603a', '#f27750', [gold, white]],
  '1f634': ['#232b63', '#323c80', [zed, white]],
  '1f914': ['#11808f', '#2295a4', [question, white]],
  '1f44b': ['#1f7fd6', '#3693e8', [gold, white]],
  '1f4aa': ['#b9303f', '#cd4453', [bolt, gold]],
};

/** Around the art, never across it; one half runs against the other. */
function circling(t, drawings) {
  return Array.from({ length: 12 }, (_, at) => {
    const outer = at % 2 === 1;
    // Neighbours are a twelfth of a turn apart, 30 degrees, and the negated t sends the odd ones
    // the other way.
    const angle = 2 * Math.PI * loop((outer ? -t : t) + at / 12);
    const where = {
      x: WIDTH / 2 + Math.cos(angle) * (outer ? 142 : 124),
      y: HEIGHT / 2 + Math.sin(angle) * (outer ? 104 : 98),
      size: outer ? 0.95 : 1.2,
    };
    // Halving numbers each ring 0 to 5 by itself; with `at` unhalved, a ring of confetti would get
    // only two of the four colours.
    return drawings[at % 2](where, at >> 1);
  }).join('');
}

/** A GIF card: the art on a ground of its own. Flat colours, which a GIF can hold. */
export function drawCard(code, t, art) {
  // A code without an entry in the table throws here. The art of 128 units grows by 1.25 to 160,
  // so moving it 80 back from the middle centres it.
  const [ground, light, drawings] = cards[code];
  return (
    `<rect width="${WIDTH}" height="${HEIGHT}" fill="${ground}"/>` +
    `<circle cx="${WIDTH / 2}" cy="${HEIGHT / 2}" r="96" fill="${light}"/>` +
    `<g transform="translate(${WIDTH / 2 - 80} ${HEIGHT / 2 - 80})scale(1.25)">${art}</g>${circling(t, drawings)}`
  );
}
