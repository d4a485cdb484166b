/*
 * Maps hexadecimal Unicode code points to functions that pose one picture at a moment `t` of its
 * run from 0 to 1. They return nothing: they record moves, bends and extra markup on the frame,
 * which its `draw` later turns into SVG. Shapes are named by their place in the vector from back
 * to front, with a letter for a piece counted from the left, so an edited vector can shift these
 * names, and a move for an unknown name is dropped silently. Moves of one shape apply in call
 * order, and those of a piece lie inside those of its whole shape.
 */
import {
  blink,
  bump,
  burst,
  clamp,
  closedEye,
  dot,
  heart,
  heartbeat,
  keys,
  loop,
  mix,
  pulse,
  rising,
  smooth,
  spark,
  tear,
  wave,
  wink,
} from './motions.js';

/**
 * Fill for the eyes and pupils that entries draw themselves instead of moving shapes of the
 * vector.
 */
const DARK = '#422b0d';

/** Drops that fly off in a curve. */
const flyingTears = (t, drops) =>
  drops
    .map(([x, y, dx, late]) => {
      // A drop is its start x and y, its sideways reach and its delay. The delay counts in
      // flights, not in `t`, because `t` is doubled: 0.1 and 0.6 are half a flight apart.
      const way = loop(t * 2 - late);
      // The height first rises, then falls: at `way` 0.25 the drop is 16 * 0.25 - 30 * 0.0625 =
      // 2.1 above its start, at 1 it is 14 below. The fade stays above 1 until about 0.39 and goes
      // below 0 at about 0.94, so a drop has vanished before its flight starts again.
      return tear({
        x: x + dx * way,
        y: y - 16 * way + 30 * way * way,
        size: 0.75 * smooth(way * 5),
        turn: dx * -2.5 * (1 - way),
        fade: 1.7 - 1.8 * way,
      });
    })
    .join('');

/**
 * Each entry uses the numbers of its own vector, so none can be carried over to another picture.
 * Markup passed to `add` is not touched by `move`; a drawing that must follow a moved shape has to
 * work out its own position.
 */
const faces = {
  // Happy: looks around, winks, and smiles the wider.
  '1f600': (frame, t) => {
    const winks = bump(t, 0.5, 0.84);
    // The look rests at 4 from 0.46 to 0.84, which spans the whole wink from 0.5 to 0.84.
    const look = keys(t, [0, 0], [0.12, -5], [0.3, -5], [0.46, 4], [0.84, 4], [1, 0]);
    // This runs before the common sideways shift below, so it gets the centres of the eyes as
    // drawn.
    blink(
      frame,
      t,
      0.2,
      [
        [2, 3],
        [44, 52],
      ],
      [
        [4, 5],
        [83, 52],
      ],
    );
    frame.move([6, 7, 8, 9], { grow: [1 + 0.08 * winks, 1 + 0.14 * winks], at: [64, 70] });
    frame.move([6, 7, 8, 9], { turn: -4 * winks, y: -2 * winks });
    // The shift comes after the mouth's growth and turn because their fixed points are given for
    // the undisplaced face.
    frame.move([2, 3, 4, 5, 6, 7, 8, 9], { x: look, y: -0.6 * Math.abs(look) });
    // By now the eyes carry the shift by `look`, so the point has to carry it too: with a look of
    // 4 it is 87, not 83.
    wink(frame, [4, 5], [83 + look, 51], winks);
  },

  // Laugh: shakes, and the tears fly.
  '1f602': (frame, t) => {
    const laugh = pulse(t, 4);
    frame.move(['7a', 8, 9, 10], { grow: [1 + 0.03 * laugh, 1 + 0.16 * laugh], at: [64, 70] });
    // These pieces flatten as the mouth in `7a` opens, since both read the same `laugh`; at 1 they
    // are 12% lower in height and the mouth 16% higher.
    frame.move(['7b', '7c'], { y: -2.5 * laugh, grow: [1, 1 - 0.12 * laugh], at: [64, 52] });
    frame.move(2, { y: -4.5 * laugh });
    frame.move([3, 4], { grow: 0.92 + 0.16 * pulse(t, 2), turn: -8 * pulse(t, 2), at: [102, 62] });
    // The same motion as for shapes 3 and 4, mirrored: the opposite turn, the point 26 instead of
    // 102 (both 38 from the middle at 64), and a delay that keeps the sides out of step.
    frame.move([5, 6], {
      grow: 0.92 + 0.16 * pulse(t, 2, 0.3),
      turn: 8 * pulse(t, 2, 0.3),
      at: [26, 62],
    });
    frame.add(
      flyingTears(t, [
        [112, 66, 20, 0.1],
        [108, 56, 22, 0.6],
        [16, 66, -20, 0.35],
        [20, 56, -22, 0.85],
      ]),
    );
  },

  // Touched: the eyes well up until a tear rolls down.
  '1f979': (frame, t) => {
    // Drives the pools, the brows and the mouth together. It peaks at 0.4 and has dropped to 0.2
    // by 0.55, while the tear below sets out at 0.42.
    const full = keys(t, [0, 0], [0.4, 1], [0.55, 0.2], [1, 0]);
    for (const [glints, pool, at, late] of [
      [[4, 5], 6, [86, 78], 0],
      [[9, 10], 11, [43, 78], 0.4],
    ]) {
      // Only the sway takes `late`, so the glints of both eyes drift out of step while their size
      // changes in step.
      frame.move(glints, {
        x: 1.2 * wave(t, 4, late),
        y: 0.8 * wave(t, 3, late),
        grow: 1 + 0.09 * wave(t, 3),
        at: [at[0], 64],
      });
      frame.move(pool, { y: -2.5 * full, grow: [1, 1 + 0.35 * full], at });
    }
    // Letters run from left to right, so `12a` and `12c` are the outer pieces and turn in opposite
    // directions, while `12b` between them quivers.
    frame.move('12a', { y: -3 * full, turn: -7 * full, at: [37, 38] });
    frame.move('12c', { y: -3 * full, turn: 7 * full, at: [92, 38] });
    frame.move('12b', {
      x: 0.7 * wave(t, 8),
      grow: [1 - 0.14 * full, 1 + 0.08 * wave(t, 8)],
      at: [64, 97],
    });
    // The fall lasts from 0.42 to 0.92. Squaring it in the height makes the tear speed up: halfway
    // it has dropped 9.5 of its 38 units. Its fade drops below 1 only after 0.8 of the way and is
    // 0 at the end.
    const fall = clamp((t - 0.42) / 0.5);
    frame.add(
      tear({
        x: 92 + 5 * fall,
        y: 84 + 38 * fall * fall,
        size: 0.95 * smooth(fall * 5),
        fade: 5 * (1 - fall),
      }),
    );
  },

  // Love: hearts beat in the eyes and rise from them.
  '1f60d': (frame, t) => {
    // One beat drives both eyes, whose turns are mirrored, and the width of the mouth; the mouth's
    // height follows a slower pulse of its own.
    const beat = heartbeat(loop(t * 2));
    frame.move([3, 4, 5], { grow: 1 + 0.2 * beat, turn: 5 * beat, at: [90, 56] });
    frame.move([6, 7, 8], { grow: 1 + 0.2 * beat, turn: -5 * beat, at: [38, 56] });
    frame.move(2, { grow: [1 + 0.08 * beat, 1 + 0.22 * pulse(t)], at: [64, 84] });
    frame.add(
      rising(heart, t, [
        [24, 40, -14, -40, 0.05, 0.75],
        [104, 38, 14, -38, 0.38, 0.8],
        [64, 30, 4, -32, 0.7, 0.6],
      ]),
    );
  },

  // Cool: lowers the glasses, winks over them and pushes them up again.
  '1f60e': (frame, t) => {
    // The value -0.12 at 0.8 pushes the glasses slightly past their resting place, by 15 * 0.12 =
    // 1.8 units, before they settle at 0.88.
    const low = keys(t, [0, 0], [0.14, 0], [0.3, 1], [0.68, 1], [0.8, -0.12], [0.88, 0], [1, 0]);
    const winks = bump(t, 0.4, 0.66);
    // The eyes rise as the glasses sink: at `low` 1 they stand at 40, while the glasses have come
    // down by 15.
    const y = 53 - 13 * low;
    const eye = (x, shut) =>
      `<g transform="translate(${x} ${y})scale(1 ${1 - 0.8 * smooth(shut * 2)})">` +
      `<ellipse rx="8.5" ry="9.5" fill="${DARK}"/><circle cx="-2" cy="-4" r="2.6" fill="#896024"/></g>`;
    // Up to 0.5 the open eye is squashed; above that a closed eye takes its place, and the second
    // half of the wink is stretched to the full range, so 0.75 gives 0.5.
    const other = winks > 0.5 ? closedEye(84, y + 1, (winks - 0.5) * 2) : eye(84, winks);
    // Placed directly behind shape 3, the eyes lie over the shapes before it and are covered by
    // the glasses. Near or below 0 they are left out altogether, which includes the push past the
    // resting place.
    if (low > 0.05) frame.add(eye(44, 0) + other, 3);
    frame.move([3, 4], { y: 15 * low, turn: 3 * low });
    frame.move(2, {
      y: 7 * low,
      x: 3 * winks,
      turn: -5 * winks,
      grow: [1 + 0.1 * winks, 1],
      at: [64, 88],
    });
    // This must follow the moves of shape 3, because `shine` takes over the moves recorded so far
    // and would otherwise streak across the unmoved glasses. It draws nothing at 0 or 1, so the
    // streak shows only between 0.76 and 0.98.
    frame.shine(3, clamp((t - 0.76) / 0.22), 0.55);
    const gleam = bump(t, 0.84, 1);
    frame.add(spark({ x: 108, y: 42, size: 1.3 * gleam, turn: 60 * t, color: '#fff' }));
  },

  // Wow: it blows, the smoke thins out, and it blows again.
  '1f92f': (frame, t) => {
    const cloud = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 20, 21];
    // The size falls from 1.16 to 0.12 between 0.46 and 0.47. The fade below is 0 from 0.46 to
    // 0.49, which hides that jump; the two lists have to be changed together.
    const grow = keys(
      t,
      [0, 1],
      [0.34, 1.1],
      [0.46, 1.16],
      [0.47, 0.12],
      [0.5, 0.1],
      [0.63, 1.16],
      [0.82, 0.96],
      [1, 1],
    );
    const fade = keys(t, [0, 1], [0.37, 1], [0.46, 0], [0.49, 0], [0.51, 1], [1, 1]);
    frame.move([3, 5], { grow: [1 + 0.03 * wave(t, 2), 1 + 0.03 * wave(t, 2, 0.3)], at: [64, 40] });
    frame.move(cloud, { grow, fade, at: [64, 68] });
    // Each entry holds the shapes of one fragment, the point it turns around and its direction of
    // turn.
    const pieces = [
      [[16, 17], [11, 50], -1],
      [[18, 19], [117, 54], 1],
      [[30, 31], [48, 44], -1],
      [29, [52, 46], 1],
      [32, [28, 60], -1],
    ];
    // Scales each fragment's distance from (64, 70): -1 gathers them all at that point, 0 leaves
    // them as drawn, and 0.22 throws them 22% further out. The one at (28, 60) moves by (36, 10)
    // at -1 and so lands on (64, 70).
    const out = keys(
      t,
      [0, 0],
      [0.46, 0.3],
      [0.47, -1],
      [0.54, -1],
      [0.68, 0.22],
      [0.84, 0],
      [1, 0],
    );
    for (const [names, at, side] of pieces) {
      frame.move(names, { turn: side * 70 * out, at });
      // Only this second move carries the fade. The moves become nested groups whose opacities
      // multiply, so giving it to both would square it.
      frame.move(names, { x: (at[0] - 64) * out, y: (at[1] - 70) * out, fade });
    }
    const shock = bump(t, 0.5, 0.86);
    for (const [eye, pupil, at] of [
      [[23, 24], 25, [42, 80]],
      [[26, 27], 28, [87, 80]],
    ]) {
      frame.move(eye, { grow: 1 + 0.14 * shock, at });
      // The pupil shrinks by up to 35% around the same point at which its eye grows by 14%, which
      // widens the ring around it.
      frame.move(pupil, { x: 0.9 * wave(t, 6), grow: 1 - 0.35 * shock, at });
    }
    frame.move(22, { grow: [1 + 0.06 * shock, 1 + 0.4 * shock], at: [64, 98] });
    // Goes behind shape 12, so the rays lie over the shapes before it and under the rest.
    frame.add(
      burst({
        x: 64,
        y: 58,
        progress: clamp((t - 0.54) / 0.22),
        from: 18,
        to: 74,
        lines: 9,
        first: 3.3,
        color: '#ff9800',
      }),
      12,
    );
  },

  // Crying: streams run down and splash.
  '1f62d': (frame, t) => {
    const sob = pulse(t, 2);
    const streams = [88, 40]
      .map((x) =>
        [0, 1, 2, 3]
          .map((drop) => {
            // The four drops of a stream are a quarter of a cycle apart, so the stream has no gap
            // when one starts again. At `t` 0 drop 1 has `way` 0.25 and stands at 58 + 10.5 =
            // 68.5.
            const way = loop(t * 2 + drop / 4);
            // Even drops run left of the middle of the stream and odd ones right of it, which
            // makes two columns for each eye.
            const side = drop % 2 ? 4 : -3.5;
            // The sine makes the opacity 0 at the top and at the bottom, so the jump back from 100
            // to 58 is not seen.
            return `<rect x="${x + side - 1.7}" y="${58 + 42 * way}" width="3.4" height="${6 + 5 * way}" rx="1.7" fill="#e1f5fe" opacity="${0.9 * Math.sin(Math.PI * way)}"/>`;
          })
          .join(''),
      )
      .join('');
    frame.add(streams, 7);
    frame.add(
      flyingTears(t, [
        [100, 112, 18, 0],
        [76, 112, -8, 0.5],
        [28, 112, -18, 0.25],
        [52, 112, 8, 0.75],
      ]),
    );
    frame.move([8, 9, 10], { grow: [1 + 0.08 * sob, 1 + 0.2 * sob], at: [64, 76] });
    frame.move([8, 9, 10], { x: 0.9 * wave(t, 8) });
    frame.move('7a', { grow: [1, 1 - 0.2 * sob], at: [41, 56] });
    frame.move('7b', { grow: [1, 1 - 0.2 * sob], at: [87, 56] });
    frame.move('2a', { y: -4 * sob, turn: -7 * sob, at: [30, 44] });
    frame.move('2b', { y: -4 * sob, turn: 7 * sob, at: [98, 44] });
  },

  // Angry: it boils over.
  '1f621': (frame, t) => {
    const rage = keys(t, [0, 0], [0.4, 1], [0.75, 1], [1, 0]);
    // The red lies over shapes 0 and 1 but behind shape 2, so the features keep their own colours.
    // It is at most half opaque.
    frame.add(
      `<circle cx="64" cy="64" r="55.5" fill="#c60b0b" opacity="${(0.5 * rage).toFixed(2)}"/>`,
      2,
    );
    frame.move('2a', { x: 2 * rage, y: 3.5 * rage, turn: 7 * rage, at: [45, 68] });
    frame.move('2c', { x: -2 * rage, y: 3.5 * rage, turn: -7 * rage, at: [83, 68] });
    frame.move('3a', { x: 2 * rage, y: 3.5 * rage });
    frame.move('3b', { x: -2 * rage, y: 3.5 * rage });
    frame.move('2b', { grow: [1 + 0.14 * rage, 1 + 0.12 * wave(t, 8) * rage], at: [64, 98] });
    // The trembling applies to whole shapes and so wraps the moves of their pieces above.
    // Multiplied by `rage`, it is still at the start and at the end.
    frame.move([2, 3], { x: 1.2 * wave(t, 10) * rage });
    const steam = [0, 0.12, 0.24]
      .map((late) => {
        // The three puffs start at 0.36, 0.48 and 0.6 and take 0.36 each, so the last is gone at
        // 0.96.
        const way = clamp((t - 0.36 - late) / 0.36);
        // A puff that has not started must be hidden explicitly, as the formula gives 1.1 at `way`
        // 0 and it would wait there in full view.
        const puff = {
          y: 26 - 20 * way,
          size: 1 + 2.2 * way,
          fade: way === 0 ? 0 : 1.1 - 1.1 * way,
          color: '#b0bec5',
        };
        return dot({ ...puff, x: 14 - 14 * way }) + dot({ ...puff, x: 114 + 14 * way });
      })
      .join('');
    frame.add(steam);
  },

  // Hug: the arms close.
  '1f917': (frame, t) => {
    // The negative value at 0.14 opens the arms first: they move outwards by 17 * 0.35, about 6
    // units, before they close.
    const hug = keys(t, [0, 0], [0.14, -0.35], [0.42, 1], [0.68, 1], [0.9, 0], [1, 0]);
    frame.move([6, 7], { x: 17 * hug, y: -6 * hug, turn: 22 * hug, at: [26, 104] });
    frame.move([8, 9], { x: -17 * hug, y: -6 * hug, turn: -22 * hug, at: [102, 104] });
    // Clamping keeps the opening of the arms out of the fade, which would otherwise dip to 0.6 -
    // 0.14 = 0.46.
    frame.move([3, 4], { fade: 0.6 + 0.4 * clamp(hug) });
    frame.move(5, { grow: [1 + 0.1 * hug, 1 + 0.15 * hug], at: [64, 66] });
    frame.move(['10a', '10b'], { grow: [1, 1 - 0.2 * clamp(hug)], at: [64, 50] });
    frame.move([5, 10], { y: -2.5 * hug, turn: 4 * wave(t) * clamp(hug) });
    frame.add(
      rising(heart, t, [
        [64, 18, 0, -26, 0.45, 0.75],
        [40, 22, -8, -26, 0.6, 0.55],
        [90, 22, 8, -26, 0.72, 0.55],
      ]),
    );
  },

  // On it: the hand snaps to the forehead.
  '1fae1': (frame, t) => {
    // At 1 the hand is away, at 0 it is at the forehead. The value -0.14 at 0.64 carries it a
    // little too far, by a turn of about 3.6 degrees, before it rests at 0.72.
    const away = keys(t, [0, 0], [0.16, 0], [0.4, 1], [0.54, 1], [0.64, -0.14], [0.72, 0], [1, 0]);
    frame.move([8, 9, 10, 11], { x: -4 * away, y: 7 * away, turn: -26 * away, at: [8, 52] });
    frame.move(3, { x: -6 * away, turn: -20 * away, at: [8, 52], fade: 1 - clamp(away) });
    blink(
      frame,
      t,
      0.86,
      [
        [4, 5],
        [45, 58],
      ],
      [
        [6, 7],
        [84, 58],
      ],
    );
    const firm = bump(t, 0.58, 0.8);
    frame.move([4, 5, 6, 7], { y: -2.5 * firm });
    frame.move(2, { y: 2.5 * away, grow: [1 - 0.12 * clamp(away) + 0.1 * firm, 1], at: [64, 91] });
    // The rays start at 0.62, just before the hand reaches its furthest point at 0.64, so they
    // must be shifted along with the times of `away`.
    frame.add(
      burst({
        x: 74,
        y: 20,
        progress: clamp((t - 0.62) / 0.2),
        from: 12,
        to: 30,
        lines: 7,
        first: 5,
      }),
    );
  },

  // Shy: peeps out, and hides again.
  '1f648': (frame, t) => {
    const peep = keys(t, [0, 0], [0.2, 0], [0.36, 1], [0.68, 1], [0.78, 0], [1, 0]);
    const look = keys(t, [0, 0], [0.42, 0], [0.5, 3], [0.6, 3], [0.68, 0], [1, 0]);
    // Squashes the left eye only, shortly after the peep is fully open at 0.36.
    const shut = 1 - 0.9 * bump(t, 0.38, 0.46);
    // Both eyes lie behind shape 6. Only the left one blinks and looks aside, as only the left
    // pieces `6a` and `8a` are moved away.
    frame.add(
      `<g transform="translate(49 59)scale(1 ${shut.toFixed(2)})"><ellipse rx="8" ry="9.5" fill="${DARK}"/>` +
        `<circle cx="${-2 + look}" cy="-4" r="2.8" fill="#fff"/></g><ellipse cx="79" cy="59" rx="8" ry="9.5" fill="${DARK}"/>`,
      6,
    );
    frame.move(['6a', '8a'], { x: -5 * peep, y: 18 * peep, turn: -11 * peep, at: [14, 104] });
    frame.move(7, { fade: 1 - peep });
    frame.move(4, { grow: [1 - 0.3 * peep, 1 + 0.1 * peep], at: [64, 82] });
    frame.move(['3a', '5a'], { turn: 7 * wave(t, 2), at: [26, 66] });
    frame.move(['3b', '5b'], { turn: -7 * wave(t, 2), at: [102, 66] });
  },

  // Sleepy: breathes, and every z takes the place of the next.
  '1f634': (frame, t) => {
    const breath = pulse(t);
    const step = smooth(t);
    const rest = { grow: [1 + 0.12 * breath, 1 - 0.22 * breath], at: [64, 93] };
    frame.move(4, rest);
    frame.move(2, { y: 1.8 * breath });
    // Each z travels exactly to the fixed point of the next: (70, 29.5) plus (19.5, -8.5) is
    // (89.5, 21), and from there (23, -2) leads to (112.5, 19). Changing one point means changing
    // the step before it.
    frame.move('3a', { x: 19.5 * step, y: -8.5 * step, grow: mix(1, 1.06, step), at: [70, 29.5] });
    frame.move('3b', { x: 23 * step, y: -2 * step, grow: mix(1, 1.33, step), at: [89.5, 21] });
    frame.move('3c', {
      x: 9 * step,
      y: -14 * step,
      grow: 1 + 0.25 * step,
      fade: 1 - step,
      at: [112.5, 19],
    });
    // A fresh first z grows in from the lower left while the old one leaves. `plain` gives the
    // piece without the moves recorded above, so at `step` 1 it stands where the first z began and
    // the run can start over.
    frame.add(
      `<g transform="translate(${-12 * (1 - step)} ${11 * (1 - step)})" opacity="${step.toFixed(2)}">` +
        `<g transform="translate(70 29.5)scale(${step.toFixed(2)})translate(-70 -29.5)">${frame.plain('3a')}</g></g>`,
    );
    const bubble = 0.15 + 0.85 * breath;
    // The circle's centre is 12.7 from the scaled origin and its radius is 12, so its edge stays
    // close to (74, 80) at any size and the bubble seems to swell from there.
    frame.add(
      `<g transform="translate(74 80)scale(${bubble.toFixed(2)})"><circle cx="9" cy="9" r="12" fill="#81d4fa" opacity=".72"/>` +
        '<circle cx="9" cy="9" r="11.2" fill="none" stroke="#29b6f6" stroke-width="1.4"/><ellipse cx="5" cy="4" rx="3.4" ry="2.2" transform="rotate(-35 5 4)" fill="#fff"/></g>',
    );
  },

  // Party: blows, and confetti tumbles.
  '1f973': (frame, t) => {
    const blow = keys(t, [0, 0], [0.12, -0.5], [0.28, 1], [0.5, 1], [0.7, 0], [1, 0]);
    frame.move([13, 14, 15], {
      grow: [1 + 0.26 * blow, 1 + 0.06 * blow],
      turn: -5 * blow,
      at: [70, 93],
    });
    frame.move('19b', { grow: 1 + 0.1 * blow, at: [66, 92] });
    // The lift ignores the breath taken before blowing, when `blow` is -0.5, while the height does
    // follow it and shrinks by 6%.
    frame.move(['19a', '19c'], {
      y: -3 * Math.max(0, blow),
      grow: [1, 1 + 0.12 * blow],
      at: [61, 61],
    });
    frame.move([1, 2], { fade: 0.6 + 0.4 * pulse(t) });
    frame.move([16, 17, 18], { turn: 5 * wave(t, 2), at: [94, 48] });
    const confetti = [
      [4, 22, 15],
      [5, 47, 25],
      [6, 70, 18],
      [7, 20, 82],
      [8, 94, 110],
      [9, 113, 57],
      [10, 17, 116],
      [11, 13, 99],
      [12, 22, 87],
    ];
    for (const [name, x, y] of confetti) {
      // Derives a phase from the position, so that neighbours drift differently yet every run is
      // the same. For the piece at (22, 15) it is 199 / 97, about 2.05.
      const late = (x * 7 + y * 3) / 97;
      // The turn has to come before the drift, since its fixed point is the place where the piece
      // was drawn; afterwards the piece would circle a point that it had left.
      frame.move(name, { turn: 180 * t, at: [x, y] });
      frame.move(name, {
        x: 5 * (wave(t, 1, late) + Math.sin(2 * Math.PI * late)),
        y: 8 * pulse(t, 1) + 3 * wave(t, 2),
      });
    }
  },

  // Thinking: looks for it up there, and taps the chin.
  '1f914': (frame, t) => {
    // Hiding leaves the numbers of the other shapes as they are.
    frame.hide(1);
    const look = keys(t, [0, 0], [0.18, -1], [0.45, -1], [0.6, 1], [0.86, 1], [1, 0]);
    const up = Math.abs(look);
    // The sideways shift follows the sign of `look`, the upward one its size, so both glances go
    // up.
    frame.move(['3a', '4a', '3c', '4b'], { x: 4.5 * look, y: -3.5 * up });
    // The brows swap roles with the glance: at -1 this one rises by 5 and `5b` sinks by 3, at 1
    // this one sinks by 2 and `5b` rises by 6.
    frame.move('5a', { x: 2 * look, y: -5 * Math.max(0, -look) + 2 * Math.max(0, look) });
    frame.move('5b', { x: 2 * look, y: 3 * Math.max(0, -look) - 6 * Math.max(0, look) });
    frame.move('3b', { x: 3 * look, turn: 6 * look, at: [61, 73] });
    // The windows do not overlap, so the sum never stacks two taps. Two fall into the glance to
    // the left, from 0.18 to 0.45, and two into the one to the right, from 0.6 to 0.86.
    const tap = bump(t, 0.2, 0.3) + bump(t, 0.32, 0.42) + bump(t, 0.64, 0.74) + bump(t, 0.76, 0.86);
    frame.move([7, 8], { turn: 7 * tap, at: [30, 120] });
    frame.move(6, { fade: 1 - 0.5 * tap });
  },

  // Melting: sinks, drips, and bears it with a smile.
  '1fae0': (frame, t) => {
    const sink = pulse(t);
    // Says where a point of the outline goes. At full sink a point at height 40 drops by 9, while
    // one at 114 keeps its height apart from the ripple and spreads by 7% of its distance from the
    // middle, so the top sags onto a widening base.
    const soft = (x, y) => {
      const low = smooth((y - 40) / 74);
      return [
        x + (x - 64) * 0.07 * sink * low + 1.6 * low * wave(t, 2, y / 60),
        y + 9 * sink * (1 - low) + 1.5 * low * wave(t, 2, x / 50),
      ];
    };
    // Without names the bend covers every path, including those in the definitions. It changes the
    // outlines inside the groups, so the moves below act on shapes already bent, whatever the
    // order of the calls.
    frame.bend(soft);
    frame.move(['4a', '5a'], { y: 3 * sink, turn: -9 * sink, at: [52, 45] });
    frame.move(['4b', '5b'], { x: 1, y: 8 * sink, turn: 12 * sink, at: [81, 65] });
    frame.move(6, { y: 2 * sink, turn: 4 * wave(t), at: [62, 80] });
  },

  // Kiss: it leaves the lips as a heart.
  '1f618': (frame, t) => {
    const kiss = bump(t, 0.46, 0.66);
    frame.move(8, { grow: [1 + 0.1 * kiss, 1 - 0.2 * kiss], x: 4 * kiss, at: [66, 87] });
    frame.move('2b', { grow: [1, 1 - 0.25 * bump(t, 0.4, 0.72)], at: [85, 51] });
    frame.move('2a', { y: -3.5 * bump(t, 0.4, 0.72) });
    frame.move(3, { y: -3.5 * bump(t, 0.4, 0.72) });
    // True for the whole first half, in which the heart flies off and fades to 0. In the second
    // half the same shapes return from the lips at (70, 88) to their drawn place at (102, 84).
    const gone = t < 0.5;
    const way = gone
      ? smooth(t / 0.44)
      : keys(t, [0.5, 0], [0.74, 1.14], [0.84, 0.96], [0.92, 1], [1, 1]);
    frame.move(
      [4, 5, 6, 7],
      gone
        ? {
            x: 12 * way,
            y: -34 * way,
            turn: 16 * way,
            grow: 1 + 0.15 * way,
            fade: 1.5 - 1.5 * way,
            at: [102, 84],
          }
        : { x: -32 * (1 - way), y: 4 * (1 - way), grow: Math.max(0.01, way), at: [102, 84] },
    );
  },

  // Starstruck: the stars sparkle.
  '1f929': (frame, t) => {
    const beat = heartbeat(loop(t * 2));
    frame.move([2, 3, 4], { turn: 16 * wave(t), grow: 1 + 0.16 * beat, at: [35, 43] });
    frame.move([5, 6, 7], { turn: -16 * wave(t), grow: 1 + 0.16 * beat, at: [93, 43] });
    frame.move([8, 9, 10, 11], { grow: [1 + 0.04 * beat, 1 + 0.13 * beat], at: [64, 70] });
    for (const [x, y, late] of [
      [8, 12, 0],
      [64, 10, 0.35],
      [120, 14, 0.68],
      [14, 88, 0.5],
      [116, 84, 0.15],
    ]) {
      // The sparkle has size only between 0.2 and 0.7 of its cycle, so the turn can jump from 90
      // degrees back to 0 unseen.
      const gleam = bump(loop(t + late), 0.2, 0.7);
      frame.add(spark({ x, y, size: 1.1 * gleam, turn: 90 * loop(t + late) }));
    }
  },

  // Hilarious: rolls from side to side.
  '1f923': (frame, t) => {
    const laugh = pulse(t, 4);
    // Shapes 0 and 5 are missing here on purpose of the roll: they share the sideways shift below
    // but do not turn.
    const face = [1, 2, 3, 4, 6, 7, 8, 9, 10];
    frame.move([1, 2, 3, 4], { grow: [1 + 0.07 * laugh, 1 + 0.07 * laugh], at: [62, 60] });
    frame.move('10a', { x: -1.5 * laugh, y: 1.5 * laugh });
    frame.move('10b', { x: 1.5 * laugh, y: -1.5 * laugh });
    frame.move([6, 7], { grow: 0.9 + 0.2 * pulse(t, 2), at: [72, 44] });
    frame.move([8, 9], { grow: 0.9 + 0.2 * pulse(t, 2, 0.4), at: [38, 74] });
    // Comes after the moves of the features, whose fixed points belong to the upright face. Turn
    // and shift share one wave, so the face leans in the direction in which it travels.
    frame.move(face, { turn: 15 * wave(t) });
    frame.move([...face, 0, 5], { x: 5 * wave(t), y: -2.5 * Math.abs(wave(t, 2)) });
    frame.add(
      flyingTears(t, [
        [112, 30, 14, 0.2],
        [108, 26, 8, 0.7],
        [26, 112, -12, 0.45],
        [22, 104, -16, 0.95],
      ]),
    );
  },

  // Relieved: the drop of sweat runs down.
  '1f605': (frame, t) => {
    const way = keys(t, [0, 0], [0.2, 0], [0.56, 1], [1, 1]);
    const next = smooth((t - 0.62) / 0.3);
    // The drop starts to fade only after about 0.62 of its way, where 2.6 - 2.6 * `way` falls
    // below 1, and is gone at the end.
    frame.move([2, 3], {
      x: 3 * way,
      y: 44 * way,
      grow: [1 - 0.15 * way, 1 + 0.1 * way],
      fade: clamp(2.6 - 2.6 * way),
      at: [110, 40],
    });
    // The copy has moves of its own, so the slide and the fade of the first drop do not reach it.
    // It grows in from 0.62 on, after the first drop has gone at 0.56, and ends in that drop's
    // starting place.
    if (next > 0)
      frame.copy([2, 3], { y: -6 * (1 - next), grow: Math.max(0.01, next), at: [110, 17] });
    // The second factor confines the laughter to the time from 0.1 to 0.75.
    const laugh = pulse(t, 5) * bump(t, 0.1, 0.75);
    frame.move([5, 6, 7, 8], { grow: [1 + 0.04 * laugh, 1 + 0.1 * laugh], at: [64, 70] });
    frame.move(4, { y: -3 * laugh });
    frame.move([4, 5, 6, 7, 8], {
      x: keys(t, [0, 0], [0.3, -3.5], [0.6, -3.5], [0.85, 0], [1, 0]),
    });
  },

  // Adore: one heart after the other beats.
  '1f970': (frame, t) => {
    for (const [names, at, late] of [
      [[5, 6, 7], [106, 24], 0],
      [[8, 9, 10], [100, 106], 0.33],
      [[11, 12, 13], [23, 82], 0.66],
    ]) {
      // The three hearts are about a third of a run apart, so they beat one after the other.
      const own = loop(t - late);
      frame.move(names, {
        grow: 1 + 0.3 * heartbeat(own),
        turn: 9 * wave(own),
        y: 2.5 * (wave(own) + Math.sin(2 * Math.PI * late)),
        at,
      });
    }
    frame.move([2, 3], { fade: 0.55 + 0.45 * pulse(t, 2) });
    frame.move(4, { grow: [1 + 0.05 * pulse(t), 1 + 0.14 * pulse(t)], at: [64, 68] });
    frame.move(14, { y: -2 * pulse(t), grow: [1, 1 - 0.14 * pulse(t, 2)], at: [64, 48] });
    frame.add(
      rising(heart, t, [
        [22, 48, -8, -46, 0.15, 0.6],
        [64, 16, 6, -24, 0.6, 0.5],
      ]),
    );
  },

  // Surprised: the mouth falls open and the hands tremble.
  '1f631': (frame, t) => {
    const fear = keys(t, [0, 0], [0.18, 1], [0.72, 1], [1, 0]);
    // Scaled by `fear`, the trembling is absent at both ends of the run.
    const shiver = wave(t, 12) * fear;
    frame.move(17, { grow: [1 + 0.1 * fear, 1 + 0.22 * fear], at: [64, 84] });
    frame.move([13, 14], { grow: 1 + 0.18 * fear, at: [43, 53] });
    frame.move([15, 16], { grow: 1 + 0.18 * fear, at: [85, 53] });
    // The pupils are drawn at the fixed points of the eyes above, so they stay centred as the eyes
    // grow. Their radius shrinks from 3.6 to 2.4 meanwhile.
    for (const x of [43, 85])
      frame.add(
        `<circle cx="${x + 0.8 * shiver}" cy="53" r="${(3.6 - 1.2 * fear).toFixed(2)}" fill="${DARK}"/>`,
      );
    frame.move([5, 6, 7, 8], {
      x: -4 * fear + 0.9 * shiver,
      y: -4 * fear,
      turn: -5 * fear,
      at: [92, 122],
    });
    frame.move([9, 10, 11, 12], {
      x: 4 * fear + 0.9 * shiver,
      y: -4 * fear,
      turn: 5 * fear,
      at: [36, 122],
    });
    frame.move(2, { fade: 0.65 + 0.35 * fear, grow: [1, 1 + 0.22 * fear], at: [64, 4] });
  },

  // Yummy: the mouth waters.
  '1f924': (frame, t) => {
    const long = keys(t, [0, 0], [0.5, 1], [0.62, -0.25], [0.8, 0], [1, 0]);
    frame.move([4, 5], { grow: [1 - 0.08 * long, 1 + 0.2 * long], at: [70, 90] });
    // The drop comes loose at 0.5, when the thread is longest. Before that its size is 0, because
    // the fade alone would leave it visible at 1.3.
    const fall = clamp((t - 0.5) / 0.3);
    frame.add(
      tear({ x: 72, y: 122 + 16 * fall, size: fall > 0 ? 0.7 : 0, fade: 1.3 - 1.3 * fall }),
    );
    frame.move(3, { grow: [1 + 0.05 * long, 1 + 0.14 * pulse(t, 2)], at: [64, 80] });
    frame.move('6a', { y: -5 * pulse(t, 2), turn: -4 * pulse(t, 2), at: [37, 34] });
    frame.move('6b', { y: -5 * pulse(t, 2), turn: 4 * pulse(t, 2), at: [92, 28] });
    frame.move(2, { grow: [1, 1 + 0.16 * wave(t, 2)], at: [64, 53] });
  },

  // Angel: the halo floats, and a little light with it.
  '1f607': (frame, t) => {
    const float = pulse(t);
    frame.move([0, 1, 5], { y: -5 * float, turn: 4 * wave(t), at: [64, 21] });
    frame.move(['4a', '4c'], { grow: [1, 1 - 0.2 * float], y: -1.5 * float, at: [64, 55] });
    frame.move('4b', { grow: [1 + 0.1 * float, 1 + 0.12 * float], at: [64, 84] });
    for (const [x, y, late] of [
      [12, 44, 0.1],
      [116, 46, 0.6],
      [22, 6, 0.4],
      [106, 4, 0.85],
    ]) {
      // Size is 0 outside 0.15 to 0.75 of the cycle, which hides the jump of height and turn when
      // it starts again.
      const own = loop(t + late);
      frame.add(
        spark({
          x,
          y: y - 5 * own,
          size: 0.95 * bump(own, 0.15, 0.75),
          turn: 60 * own,
          color: '#fff59d',
        }),
      );
    }
  },

  // Mischievous: raises a brow, and the tail swings.
  '1f608': (frame, t) => {
    const grin = keys(t, [0, 0], [0.25, 1], [0.7, 1], [0.92, 0], [1, 0]);
    const swing = 7 * wave(t, 2);
    // The tip of the tail, shared by the curve and the arrowhead so that they stay joined. At a
    // swing of 7 it is at (132, 67.9), and the arrowhead is turned by 28 degrees; at -7 it is at
    // (118, 67.9) and not turned.
    const [x, y] = [125 + swing, 70 - Math.abs(swing) * 0.3];
    // Placed behind shape 0, the tail lies behind the whole figure. Its root at (96, 108) stays
    // fixed while the last control point follows the tip.
    frame.add(
      `<path d="M96 108C112 122 128 112 121 96S${x - 10} 84 ${x} ${y}" fill="none" stroke="#7b1fa2" stroke-width="5.5" stroke-linecap="round"/>` +
        `<path d="M0-11L8 4L0 1L-8 4z" transform="translate(${x} ${y - 1})rotate(${2 * swing + 14})" fill="#7b1fa2" stroke="#7b1fa2" stroke-width="2.5" stroke-linejoin="round"/>`,
      0,
    );
    frame.move(0, { turn: 7 * wave(t, 2), at: [98, 44] });
    frame.move(1, { turn: -7 * wave(t, 2), at: [30, 44] });
    frame.move(['5b', '6b'], { y: -4.5 * grin, turn: -7 * grin, at: [82, 72] });
    frame.move(['5a', '6a'], { y: 1.5 * grin, grow: [1, 1 - 0.1 * grin], at: [46, 74] });
    frame.move(4, {
      x: 3 * grin,
      turn: -7 * grin,
      grow: [1 + 0.13 * grin, 1 + 0.1 * grin],
      at: [64, 94],
    });
  },
};

export default faces;
