/*
 * Animates hand pictures as loops: each entry of the table takes a frame and `t`, and sets that
 * frame up for one moment. Point functions passed to bend reshape the drawing, move shifts, turns
 * or fades named parts, and add puts in SVG markup. Nothing is kept between calls, so a moment
 * follows from `t` alone. Curves have to end where they begin, or jump only while size or opacity
 * is 0; otherwise the picture jerks as the loop restarts.
 */
import {
  bump,
  burst,
  clamp,
  heart,
  heartbeat,
  keys,
  loop,
  rising,
  rotate,
  smooth,
  spark,
  wave,
} from './motions.js';

const still = (x, y) => [x, y];
/**
 * Eased from 0 to 1 and held there outside the range. `from` may be the larger: between(y, 66, 14)
 * is 0 at 66, 0.5 at 40 and 1 at 14.
 */
const between = (value, from, to) => smooth((value - from) / (to - from));

/** Light around a hand, one gleam after the other. */
const gleams = (t, places) =>
  places
    .map(([x, y, late, size = 1.1]) => {
      // A gleam has size only while `own` is between 0.1 and 0.5: with `late` 0.42 it shows from
      // 0.52 to 0.92. The wrap of `own` falls where nothing is drawn.
      const own = loop(t - late);
      return spark({ x, y, size: size * bump(own, 0.1, 0.5), turn: 80 * own });
    })
    .join('');

const hands = {
  // Great: the thumb swings back and snaps up.
  '1f44d': (frame, t) => {
    const thumb = keys(
      t,
      [0, 0],
      [0.12, 0],
      [0.32, 1],
      [0.46, -0.45],
      [0.58, 0.12],
      [0.68, 0],
      [1, 0],
    );
    const lift = keys(t, [0, 0], [0.12, 0], [0.32, 1], [0.46, -0.8], [0.62, 0], [1, 0]);
    frame.bend((x, y) => {
      // The turn has full weight where y is at most 14 and x at least 46, and none where y reaches
      // 66 or x falls to 20, so the thumb bends out of the fist without a crease.
      const bent = rotate(x, y, 52, 62, 34 * thumb * between(y, 66, 14) * between(x, 20, 46));
      const [rx, ry] = rotate(bent[0], bent[1], 18, 100, 5 * lift);
      return [rx, ry + 7 * lift * between(x, 10, 90)];
    });
    frame.add(
      burst({
        x: 66,
        y: 44,
        progress: clamp((t - 0.42) / 0.28),
        from: 34,
        to: 56,
        lines: 9,
        first: 3.4,
      }),
      0,
    );
    frame.add(
      gleams(t, [
        [106, 18, 0.42],
        [22, 30, 0.52, 0.9],
        [118, 48, 0.6, 0.8],
      ]),
    );
  },

  // Applause: three claps.
  '1f44f': (frame, t) => {
    const beat = loop(t * 3);
    const apart = keys(beat, [0, 0], [0.45, 1], [0.72, -0.25], [0.86, 0], [1, 0]);
    // The fingers behind stand towards the upper end side: they swing away from the palm in front.
    frame.bend((x, y) => {
      const behind = between(x - y * 0.75, 14, 44) * between(y, 92, 40);
      // Both turns share one weight: at `behind` 1 only the 15 degrees act, at 0 only the opposite
      // 5, with a blend between.
      const [bx, by] = rotate(x, y, 92, 100, 15 * apart * behind);
      return rotate(bx, by, 70, 112, -5 * apart * (1 - behind));
    });
    // Starts just before `apart` is lowest at 0.72, so the marks fly out on impact. They have
    // faded out by about 0.88, before `clap` wraps.
    const clap = loop(beat - 0.7);
    for (const [name, dx, dy] of [
      ['0a', -1, -0.2],
      ['0b', -0.6, 0.8],
      ['0c', 0.4, -1],
      ['0d', 1, -0.6],
    ]) {
      frame.bend(still, name);
      frame.move(name, {
        x: dx * (7 * clap - 2),
        y: dy * (7 * clap - 2),
        fade: clamp(1.5 - 1.7 * clap),
      });
    }
  },

  // Thanks: the palms part, meet and bow.
  '1f64f': (frame, t) => {
    const open = keys(t, [0, 0], [0.16, 1], [0.3, -0.1], [0.36, 0], [1, 0]);
    const bow = keys(t, [0, 0], [0.4, 0], [0.6, 1], [0.76, 1], [0.94, 0], [1, 0]);
    frame.bend((x, y) => {
      const high = between(y, 112, 8);
      // Rounding gives points within about half a unit of the middle a sign of 0, so they stay put
      // while the sides part.
      return [x + Math.sign(Math.round(x - 64)) * 5 * open * high, y + 13 * bow * high + 2 * bow];
    });
    frame.move('5a', { x: -2 * open, y: 2 * bow, turn: 5 * open, at: [30, 105] });
    frame.move('5b', { x: 2 * open, y: 2 * bow, turn: -5 * open, at: [98, 105] });
    const glow = bump(t, 0.26, 0.98);
    const rays = Array.from({ length: 11 }, (_, ray) => {
      // In one loop the rays move on by one gap. Long and short ones alternate, so the two ends
      // differ, but `glow` is 0 at both.
      const angle = Math.PI * (1 + (ray - 0.5 + t) / 10);
      const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
      const far = 50 + 9 * glow + (ray % 2) * 5;
      return `M${64 + dx * 42} ${60 + dy * 42}L${64 + dx * far} ${60 + dy * far}`;
    });
    frame.add(
      `<path d="${rays.join('')}" stroke="#ffd54f" stroke-width="4" stroke-linecap="round" opacity="${glow.toFixed(2)}"/>`,
      0,
    );
  },

  // Much love: a heart beats between the hands.
  '1faf6': (frame, t) => {
    const beat = heartbeat(loop(t * 2));
    frame.bend((x, y) => [
      x + Math.sign(Math.round(x - 64)) * 2.5 * beat * between(Math.abs(x - 64), 0, 12),
      y - 1.5 * beat * between(y, 90, 20),
    ]);
    frame.add(heart({ x: 64, y: 58, size: 2.15 + 0.5 * beat }), 0);
    frame.add(
      rising(heart, t, [
        [64, 26, 0, -32, 0.1, 0.9],
        [30, 30, -10, -32, 0.42, 0.7],
        [98, 30, 10, -32, 0.72, 0.75],
      ]),
    );
  },

  // Hello: the fingers follow the hand.
  '1f44b': (frame, t) => {
    frame.bend((x, y) => {
      const far = Math.hypot(x - 92, y - 112) / 120;
      return rotate(x, y, 92, 112, 3 + 15 * wave(t, 3, 0.1 * far) * smooth(far * 1.4));
    });
    frame.bend(still, [3]);
    // Delays of 0.55 and 0.05 lie half a wave apart, so 3a and 3b fade in by turns.
    frame.move('3a', {
      fade: clamp(0.2 + wave(t, 3, 0.55)),
      x: -2,
      turn: -5 * wave(t, 3),
      at: [92, 112],
    });
    frame.move('3b', {
      fade: clamp(0.2 + wave(t, 3, 0.05)),
      x: 2,
      turn: 5 * wave(t, 3),
      at: [92, 112],
    });
  },

  // Good luck: the fingers hold on tighter.
  '1f91e': (frame, t) => {
    const hold = bump(t, 0.08, 0.42) + bump(t, 0.42, 0.76);
    frame.bend((x, y) => {
      const tip = between(y, 66, 8);
      const [rx, ry] = rotate(x, y, 64, 70, -9 * hold * tip);
      return [rx + (62 - rx) * 0.14 * hold * tip, ry + 5 * hold * tip - 1.5 * hold];
    });
    frame.add(
      gleams(t, [
        [24, 26, 0.05, 1.2],
        [108, 22, 0.3, 1.3],
        [20, 66, 0.5, 0.9],
        [110, 74, 0.68, 1],
      ]),
    );
  },

  // Okay: the free fingers spread, and the ring gleams.
  '1f44c': (frame, t) => {
    const spread = bump(t, 0.06, 0.4) + 0.7 * bump(t, 0.4, 0.68);
    frame.bend((x, y) => {
      const finger = between(y, 60, 10);
      const [rx, ry] = rotate(x, y, 84, 64, -15 * spread * finger);
      // Swells the ring by up to 12 percent: a point 22 units from its centre has weight 0.5 and
      // moves out by 1.32 at full spread.
      const ring = clamp(1 - Math.hypot(rx - 52, ry - 80) / 44);
      return [rx + (rx - 52) * 0.12 * spread * ring, ry + (ry - 80) * 0.12 * spread * ring];
    });
    const own = clamp((t - 0.36) / 0.5);
    frame.add(spark({ x: 54, y: 79, size: 1.5 * Math.sin(Math.PI * own), turn: 90 * own }));
    frame.add(
      gleams(t, [
        [22, 32, 0.3, 1],
        [112, 96, 0.55, 0.9],
        [18, 112, 0.7, 0.8],
      ]),
    );
  },

  // Together: the hands shake.
  '1f91d': (frame, t) => {
    const shake = wave(t, 3) * keys(t, [0, 0], [0.1, 1], [0.74, 1], [0.96, 0], [1, 0]);
    frame.bend((x, y) => [x, y + 10 * shake * between(64 - Math.abs(x - 64), 4, 54)]);
    frame.add(
      burst({
        x: 64,
        y: 62,
        progress: clamp((t - 0.04) / 0.3),
        from: 44,
        to: 62,
        lines: 7,
        first: 3.7,
      }),
      0,
    );
    frame.add(
      gleams(t, [
        [64, 10, 0.3, 1.3],
        [28, 16, 0.45, 0.9],
        [102, 14, 0.55, 1],
        [64, 118, 0.66, 0.9],
      ]),
    );
  },

  // Strong: the muscle swells.
  '1f4aa': (frame, t) => {
    const flex = bump(t, 0.06, 0.46) + bump(t, 0.46, 0.86);
    frame.bend((x, y) => {
      // The edge of the forearm slants: at y 60 the second weight runs from 1 at x 56 to 0 at x
      // 94, and at y 30 both lie 18 further right.
      const forearm = between(y, 92, 30) * between(70 - x + (60 - y) * 0.6, -24, 14);
      const [rx, ry] = rotate(x, y, 26, 96, 9 * flex * forearm);
      const muscle = smooth(1.1 - Math.hypot(rx - 80, ry - 80) / 52) * (1 - forearm);
      return [rx + (rx - 82) * 0.12 * flex * muscle, ry + (ry - 100) * 0.3 * flex * muscle];
    });
    for (const start of [0.2, 0.6]) {
      frame.add(
        burst({
          x: 86,
          y: 62,
          progress: clamp((t - start) / 0.24),
          from: 42,
          to: 58,
          lines: 5,
          first: -2.2,
          width: 4,
        }),
        0,
      );
    }
  },

  // Heart hands: the fingers rub, and hearts rise from them.
  '1faf0': (frame, t) => {
    const rub = wave(t, 4);
    // Smaller than drawn, so that the hearts have room.
    frame.bend((x, y) => {
      const tip = between(y, 48, 6);
      // The two sides of x 48 slide against each other. This split and the weight use points as
      // drawn, so the shrinking has to come after.
      const [bx, by] = [x + 2.8 * rub * tip * (x < 48 ? 1 : -1), y - 1.6 * rub * tip];
      return [66 + (bx - 66) * 0.84, 124 + (by - 124) * 0.84];
    });
    frame.add(
      rising(heart, t, [
        [50, 26, -20, -30, 0, 1.1],
        [56, 26, 18, -30, 0.34, 1.3],
        [52, 24, -2, -32, 0.68, 1],
      ]),
    );
    frame.add(heart({ x: 98, y: 44, size: 1.25 + 0.3 * heartbeat(loop(t * 2)), turn: 14 }));
  },
};

export default hands;
