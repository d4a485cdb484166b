/*
 * Animates pictures of things as loops: each table entry takes a frame and `t`, and describes that
 * one moment through the frame's methods. Some entries bend points, others move numbered or named
 * parts about a pivot, and gleams, hearts, drops or lines are added as SVG markup. Entries share
 * no state, so a moment depends on `t` alone. Because the loop repeats, a wave needs a whole
 * number of swings or a weight that is 0 at the ends, and a curve that jumps has to do so while
 * its part is invisible.
 */
import {
  bump,
  burst,
  clamp,
  dot,
  heart,
  heartbeat,
  keys,
  loop,
  pulse,
  rising,
  rotate,
  smooth,
  spark,
  wave,
} from './motions.js';

const still = (x, y) => [x, y];
const between = (value, from, to) => smooth((value - from) / (to - from));

/**
 * Without `color` the value passed on is undefined, so spark falls back to its own yellow. Each
 * gleam is visible from `late` + 0.1 to `late` + 0.55, wrapping past the end of the loop.
 */
const gleams = (t, places, color) =>
  places
    .map(([x, y, late, size = 1.1]) => {
      const own = loop(t - late);
      return spark({ x, y, size: size * bump(own, 0.1, 0.55), turn: 80 * own, color });
    })
    .join('');

const things = {
  // Fire: flickers, and sparks fly up.
  '1f525': (frame, t) => {
    // Makes a point function, so one kind of flicker serves two strengths. `high` is 0 at y 122
    // and 1 at y 4, which keeps the foot still; half way up, at y 63, the power lowers it from 0.5
    // to about 0.38.
    const flame = (late, strength) => (x, y) => {
      const high = clamp((122 - y) / 118) ** 1.4;
      return [
        x + strength * high * (6 * wave(t, 2, y / 90 + late) + 2.5 * wave(t, 3, y / 50)),
        y + strength * high * 4.5 * wave(t, 2, x / 70 + late),
      ];
    };
    frame.bend(flame(0, 1));
    frame.bend(flame(0.35, 1.9), 3);
    frame.add(
      rising((where) => dot({ ...where, size: where.size * 0.9, color: '#ffa726' }), t, [
        [30, 44, -8, -42, 0, 0.8],
        [98, 46, 8, -44, 0.3, 0.9],
        [70, 16, 6, -24, 0.55, 0.7],
        [44, 22, -6, -26, 0.8, 0.6],
      ]),
    );
  },

  // Celebrate: the popper goes off.
  '1f389': (frame, t) => {
    const shot = keys(
      t,
      [0, 1],
      [0.4, 1.1],
      [0.5, 1.16],
      [0.51, 0],
      [0.53, 0],
      [0.64, 1.1],
      [0.76, 1],
      [1, 1],
    );
    const fade = keys(t, [0, 1], [0.4, 1], [0.5, 0], [0.53, 0], [0.55, 1], [1, 1]);
    const kick = keys(t, [0, 0], [0.4, 0], [0.51, -1], [0.56, 1], [0.68, 0], [1, 0]);
    const [mx, my] = [58, 72];
    for (const name of [5, 6, 7]) {
      frame.bend((x, y) => {
        const far = Math.hypot(x - mx, y - my) / 70;
        return [x + 3.5 * far * wave(t, 2, far), y + 3.5 * far * wave(t, 2, far + 0.25)];
      }, name);
    }
    frame.move([5, 6, 7, 8], { grow: Math.max(0.01, shot), fade, at: [mx, my] });
    const confetti = [
      [9, 28, 42],
      [10, 11, 29],
      [11, 22, 15],
      [12, 78, 19],
      [13, 93, 12],
      [14, 100, 51],
      [15, 92, 107],
      [16, 116, 98],
      [17, 116, 115],
      [18, 92, 69],
    ];
    for (const [name, x, y] of confetti) {
      // A fixed spread made from the position, the same on each call: 28 and 42 give 658,
      // remainder 18, so 0.9. Random numbers would make the pieces jump from one moment to the
      // next.
      const late = ((x * 13 + y * 7) % 20) / 20;
      // One full turn per loop, either way round, so the end meets the start. Dividing by the
      // wave's value at `t` 0 brings the second scale to 1 there when that value is at least 0.2;
      // the limit of 0.2 avoids a division by 0.
      frame.move(name, {
        turn: 180 * t * (late > 0.5 ? 1 : -1) * 2,
        grow: [
          1,
          0.55 +
            (0.45 * Math.abs(wave(t, 1, late + 0.25))) /
              Math.max(0.2, Math.abs(wave(0, 1, late + 0.25))),
        ].map((size) => Math.min(1.2, size)),
        at: [x, y],
      });
      // Shifts a piece along its line from the origin: the one at x 100 is 42 to the left when
      // `shot` is 0, at home at 1, and 4.2 beyond at 1.1. The fall of 14 is dropped at 0.505,
      // while `fade` is 0.
      frame.move(name, {
        x: (x - mx) * (shot - 1),
        y: (y - my) * (shot - 1) + 14 * smooth(t / 0.5) * (t < 0.505 ? 1 : 0),
        fade,
      });
    }
    frame.move([0, 1, 2, 3, 4], { x: -4 * kick, y: 4 * kick, grow: 1 + 0.05 * kick, at: [8, 122] });
  },

  // Perfect: the figures jump in turn, then the line is drawn once more.
  '1f4af': (frame, t) => {
    frame.bend((x, y) => {
      // Each point has its own window, later to the right: x 0 hops from 0.04 to 0.3, x 126 from
      // 0.34 to 0.6.
      const hop = bump(t, 0.04 + x / 420, 0.3 + x / 420);
      return [x + 2 * hop, y - 11 * hop * between(y, 128, 40)];
    });
    frame.bend(still, [0, '1b']);
    // keys needs its moments in ascending order, so `from` has to stay between 0.56 and 0.8. With
    // 0.6 the line is full again at 0.8.
    const line = (from) =>
      keys(t, [0, 1], [0.5, 1], [0.56, 0.01], [from, 0.01], [from + 0.2, 1], [1, 1]);
    const gone = keys(t, [0, 1], [0.5, 1], [0.56, 0], [0.6, 0], [0.62, 1], [1, 1]);
    frame.move(0, { grow: [line(0.6), 1], fade: gone, at: [24, 98] });
    frame.move('1b', {
      grow: [line(0.7), 1],
      fade: keys(t, [0, 1], [0.5, 1], [0.56, 0], [0.7, 0], [0.72, 1], [1, 1]),
      at: [3, 122],
    });
    frame.add(
      gleams(t, [
        [118, 8, 0.3, 1.2],
        [8, 70, 0.5, 0.9],
        [122, 70, 0.78, 1.1],
      ]),
    );
  },

  // Heart: beats, and small ones rise.
  2764: (frame, t) => {
    const beat = heartbeat(loop(t * 2));
    frame.bend((x, y) => {
      // The lobes swell first, the tip follows.
      const late = heartbeat(loop(t * 2 - 0.05 * (y / 118)));
      return [64 + (x - 64) * (0.9 + 0.1 * late), 66 + (y - 66) * (0.9 + 0.09 * late)];
    });
    frame.move('2a', { x: -1.5 * beat, y: -1 * beat, fade: 0.75 + 0.25 * beat });
    frame.move('2b', { x: 1 * beat, y: -1.5 * beat, fade: 0.75 + 0.25 * beat });
    frame.add(
      rising(heart, t, [
        [22, 26, -10, -30, 0.08, 0.8],
        [106, 26, 8, -32, 0.4, 0.95],
        [64, 20, 2, -26, 0.72, 0.65],
      ]),
    );
  },

  // Sparkle: each star in its own time.
  2728: (frame, t) => {
    for (const [names, at, late] of [
      [[0, 1, 2], [83, 63], 0],
      [[3, 4, 5], [27, 90], 0.34],
      [6, [45, 27], 0.67],
    ]) {
      const dim = bump(loop(t - late), 0.05, 0.6);
      frame.move(names, { grow: 1 - 0.55 * dim, turn: 45 * dim, fade: 1 - 0.25 * dim, at });
    }
    frame.add(
      gleams(
        t,
        [
          [112, 14, 0.1, 0.8],
          [10, 56, 0.4, 0.7],
          [58, 112, 0.62, 0.85],
          [118, 108, 0.8, 0.7],
        ],
        '#ffee58',
      ),
    );
  },

  // Watching: to and fro, and once very wide.
  '1f440': (frame, t) => {
    const look = keys(t, [0, 0], [0.14, 0], [0.26, 25], [0.5, 25], [0.62, 12], [0.86, 12], [1, 0]);
    const rise = keys(t, [0, 0], [0.52, 0], [0.62, -9], [0.84, -9], [1, 0]);
    // The lids close during the two sideways glances, 0.14 to 0.26 and 0.5 to 0.62, so the eyes
    // move behind them. Parts 3 and 8 take the look and, with the rest of their eye, the blink.
    const shut = bump(t, 0.12, 0.26) + bump(t, 0.48, 0.62);
    const wide = bump(t, 0.6, 0.9);
    frame.move([3, 8], { x: look, y: rise });
    frame.move([0, 1, 2, 3], {
      grow: [1 + 0.03 * wide, 1 - 0.88 * shut + 0.12 * wide],
      at: [34, 66],
    });
    frame.move([4, 5, 6, 7, 8], {
      grow: [1 + 0.03 * wide, 1 - 0.88 * shut + 0.12 * wide],
      at: [94, 66],
    });
  },

  // Broken heart: comes apart and cannot hold.
  '1f494': (frame, t) => {
    const apart = keys(t, [0, 0], [0.14, -0.35], [0.3, 1], [0.62, 1.15], [0.9, 0], [1, 0]);
    const shiver = 0.7 * wave(t, 12) * bump(t, 0.02, 0.3);
    frame.move([0, 1, 2, 3, 4], { grow: 0.92, at: [64, 74] });
    frame.move([1, 4, '3a'], { x: -4 * apart + shiver, turn: -7 * apart, at: [62, 112] });
    frame.move([0, 2, '3b'], { x: 4 * apart - shiver, turn: 7 * apart, at: [62, 112] });
    for (const [x, dx, late] of [
      [58, -13, 0],
      [66, 9, 0.05],
      [63, -2, 0.1],
      [70, 17, 0.04],
    ]) {
      // A splinter with `late` 0.05 flies from 0.25 to 0.7. The square in its height makes it
      // speed up: 19 units down at half way, 76 at the end.
      const way = clamp((t - 0.2 - late) / 0.45);
      if (way > 0 && way < 1) {
        frame.add(
          `<path d="M-4 3L0-5L4 2z" fill="#f44336" opacity="${clamp(2 - 2 * way)}" transform="translate(${x + dx * way} ${44 + 76 * way * way})rotate(${220 * way + x})"/>`,
        );
      }
    }
  },

  // Gift: something inside wants out.
  '1f381': (frame, t) => {
    const jump = bump(t, 0.12, 0.32) + 0.7 * bump(t, 0.36, 0.54);
    // Squash peaks at 0.1 and 0.35, before the first jump and between the two, so the box crouches
    // and then lands.
    const squash = bump(t, 0.04, 0.16) + bump(t, 0.3, 0.4);
    frame.bend((x, y) => {
      const high = (124 - y) / 120;
      return [
        x + (x - 64) * 0.06 * squash * (1 - high) + 5 * high * wave(t, 4) * bump(t, 0.1, 0.56),
        y + 9 * squash * high - 9 * jump,
      ];
    });
    frame.move([9, 10], { turn: 13 * jump - 5 * squash, at: [66, 36] });
    frame.move([11, 12], { turn: -13 * jump + 5 * squash, at: [62, 36] });
    frame.add(
      `<ellipse cx="64" cy="122" rx="${46 - 9 * jump}" ry="4" fill="#000" opacity="${0.16 - 0.07 * jump}"/>`,
      0,
    );
    frame.add(
      gleams(t, [
        [14, 22, 0.22, 1.2],
        [116, 20, 0.36, 1.2],
        [64, 2, 0.5, 1],
        [8, 70, 0.62, 0.8],
        [122, 66, 0.7, 0.9],
      ]),
    );
  },

  // Flowers: nod, each in its own time.
  '1f490': (frame, t) => {
    const sway = (x, y) =>
      rotate(x, y, 94, 104, 3.2 * wave(t) * clamp(Math.hypot(x - 94, y - 104) / 100));
    frame.bend(sway);
    for (const [names, at, late] of [
      [[6, 7], [48, 42], 0],
      [[8, 9], [80, 48], 0.25],
      [[10, 11], [62, 48], 0.5],
      [[12, 13], [46, 44], 0.7],
      [[14, 15], [48, 78], 0.15],
    ]) {
      // The added sine cancels the wave at `t` 0, so the flowers start unturned. With `late` 0.25
      // that is -1 + 1, and the nod then runs from 0 to 2, a turn of up to 10 degrees.
      const nod = wave(t, 2, late) + Math.sin(2 * Math.PI * late);
      frame.move(names, { turn: 5 * nod, grow: 1 + 0.09 * pulse(t, 1, late), at });
    }
    frame.add(
      gleams(
        t,
        [
          [24, 12, 0.1, 0.9],
          [98, 4, 0.45, 1],
          [8, 46, 0.7, 0.9],
        ],
        '#fff176',
      ),
    );
    frame.add(
      rising(heart, t, [
        [112, 40, 6, -38, 0.2, 0.7],
        [14, 98, -6, -34, 0.65, 0.6],
      ]),
    );
  },

  // Rose: opens, and lets a petal go.
  '1f339': (frame, t) => {
    const open = pulse(t);
    frame.move(7, { turn: -8 * open, x: -1.5 * open, at: [64, 88] });
    frame.move(6, { turn: 8 * open, x: 1.5 * open, at: [74, 88] });
    frame.move([3, 4, 5], { y: -2.5 * open, grow: 1 + 0.06 * open, at: [66, 44] });
    frame.move(2, { grow: [1 + 0.05 * open, 1 + 0.02 * open], at: [66, 88] });
    frame.bend(
      (x, y) => [
        x + 3 * wave(t) * between(Math.abs(x - 64), 4, 28),
        y - 4 * open * between(Math.abs(x - 64), 8, 28),
      ],
      1,
    );
    const fall = clamp((t - 0.3) / 0.66);
    frame.add(
      `<path d="M0-9C8-7 9 3 0 9C-9 3-8-7 0-9z" fill="#e5112b" transform="translate(${100 + 14 * Math.sin(fall * 8)} ${36 + 88 * fall})rotate(${70 * Math.sin(fall * 8) + 30})scale(${smooth(fall * 6)})" opacity="${clamp(4 - 4 * fall)}"/>`,
    );
    frame.add(
      gleams(
        t,
        [
          [30, 20, 0.05, 1],
          [104, 14, 0.55, 0.9],
        ],
        '#fff',
      ),
    );
  },

  // Birthday: the candles flicker and the strawberries hop.
  '1f382': (frame, t) => {
    // Two hops a loop, later to the right: at x 60 from 0.25 to 0.6 of each half. Even at x 128
    // the window ends at about 0.83, before the half wraps.
    const hop = (x) => bump(loop(t * 2), 0.05 + x / 300, 0.4 + x / 300);
    for (const name of [6, 7, 8]) frame.bend((x, y) => [x, y - 6 * hop(x)], name);
    for (const [names, at, late] of [
      [[14, 15], [65, 37], 0],
      [[16, 17], [76, 31], 0.35],
      [[18, 19], [52, 32], 0.7],
    ]) {
      const flicker = wave(t, 3, late) + Math.sin(2 * Math.PI * late);
      frame.move(names, {
        turn: 9 * flicker,
        grow: [1 - 0.05 * flicker, 1.1 + 0.16 * wave(t, 4, late)],
        at,
      });
    }
    frame.move(10, { fade: 0.7 + 0.3 * wave(t, 4), grow: 1.1 + 0.1 * wave(t, 3), at: [64, 22] });
    frame.bend((x, y) => [x + (1.6 * wave(t, 2) * (x - 64)) / 46, y], 3);
    frame.add(
      gleams(t, [
        [18, 22, 0.1, 1],
        [112, 20, 0.4, 1.1],
        [10, 62, 0.6, 0.8],
        [120, 60, 0.8, 0.9],
      ]),
    );
  },

  // Gem: the light wanders from facet to facet.
  '1f48e': (frame, t) => {
    frame.add('<path d="M4 48L21 21L64 10L106 21L124 48L64 117z" fill="#fff"/>', 0);
    // One x for each facet, in the order of the facet numbers, since the index serves as the part
    // name. Larger x lights up later: 19 from 0.18 to 0.5, 108 from about 0.65 to 0.97.
    const centres = [19, 24, 50, 108, 104, 78, 64, 64, 34, 94, 64];
    centres.forEach((x, facet) => {
      const light = bump(loop(t - x / 190 + 0.02), 0.1, 0.42);
      frame.move(facet, { fade: 1 - 0.62 * light });
    });
    frame.add(
      gleams(
        t,
        [
          [26, 20, 0.08, 1.5],
          [104, 22, 0.4, 1.6],
          [64, 108, 0.62, 1],
          [118, 60, 0.7, 0.9],
        ],
        '#fff',
      ),
    );
    frame.add(
      gleams(
        t,
        [
          [10, 88, 0.2, 0.9],
          [116, 94, 0.5, 1],
          [62, 0, 0.8, 0.8],
        ],
        '#4fc3f7',
      ),
    );
  },

  // Trophy: leaps off its base, and shines.
  '1f3c6': (frame, t) => {
    const leap = keys(t, [0, 0], [0.1, -0.15], [0.3, 1], [0.5, -0.12], [0.6, 0], [1, 0]);
    const cup = [0, 1, 2, 3, 4, 5, 6];
    // The tilt uses two and a half waves, which is no whole number, but `leap` is 0 from 0.6 on.
    // While `leap` is below 0, in the crouch and the landing, the cup does not tilt and the base
    // squashes instead.
    frame.move(cup, {
      y: -10 * leap,
      turn: 5 * wave(t * 2.5) * Math.max(0, leap),
      grow: [1 - 0.03 * leap, 1 + 0.03 * leap],
      at: [64, 102],
    });
    frame.move([7, 8], {
      grow: [1 + 0.08 * Math.max(0, -leap), 1 - 0.2 * Math.max(0, -leap)],
      at: [64, 123],
    });
    frame.shine(0, clamp((t - 0.5) / 0.36));
    frame.add(
      burst({
        x: 64,
        y: 44,
        progress: clamp((t - 0.22) / 0.3),
        from: 54,
        to: 72,
        lines: 12,
        first: 0.26,
      }),
      0,
    );
    frame.add(
      gleams(t, [
        [14, 12, 0.5, 1.2],
        [114, 14, 0.64, 1.3],
        [112, 92, 0.76, 0.9],
        [16, 92, 0.3, 0.9],
      ]),
    );
  },

  // Crown: the jewels light up in turn.
  '1f451': (frame, t) => {
    const flare = pulse(t);
    frame.bend((x, y) => {
      const tip = between(y, 76, 8);
      return [x + (x - 64) * 0.07 * flare * tip, y - 4 * tip * wave(t, 2, x / 128)];
    });
    // The last number is a delay, not a position: 0.56 lights the rightmost jewel from 0.64 to
    // 0.9.
    for (const [names, at, x] of [
      [[9, 10], [14, 78], 0],
      [['11a', '12a'], [35, 86], 0.14],
      [[4, 5, 6], [64, 88], 0.28],
      [['11b', '12b'], [95, 86], 0.42],
      [[7, 8], [114, 78], 0.56],
    ]) {
      const light = bump(t, 0.08 + x, 0.34 + x);
      frame.move(names, { grow: 1 + 0.38 * light, at });
      frame.add(
        spark({ x: at[0] + 4, y: at[1] - 6, size: 0.75 * light, turn: 60 * light, color: '#fff' }),
      );
    }
    frame.add(
      gleams(t, [
        [32, 4, 0.3, 1],
        [96, 4, 0.6, 1],
        [64, 2, 0.85, 0.9],
      ]),
    );
  },

  // Balloon: rises, and its string follows.
  '1f388': (frame, t) => {
    const rise = wave(t, 1);
    // Shared by balloon and string, so the string's upper end goes along with the balloon. Both
    // weights fall to 0 at y 124, so down there only the string's own ripple is left.
    const drift = (x, y) => {
      const [rx, ry] = rotate(x, y, 75, 110, 4.5 * wave(t, 1, 0.2) * between(y, 124, 40));
      return [rx, ry - 4.5 * rise * between(y, 124, 96)];
    };
    frame.bend((x, y) => drift(64 + (x - 64) * (1 + 0.02 * wave(t, 2)), y));
    frame.bend((x, y) => {
      const low = between(y, 100, 124);
      return drift(x + 7 * low * wave(t, 2, y / 40 + x / 60), y + 2.5 * low * wave(t, 2, x / 50));
    }, 0);
    frame.move(4, { x: 2.5 * wave(t, 1, 0.2), fade: 0.75 + 0.25 * pulse(t) });
    frame.add(
      rising(heart, t, [
        [24, 100, -6, -54, 0.1, 0.7],
        [110, 84, 6, -56, 0.55, 0.8],
      ]),
    );
    frame.add(
      gleams(t, [
        [14, 34, 0.3, 0.9],
        [114, 26, 0.7, 1],
      ]),
    );
  },

  // Celebrate: the cork flies.
  '1f37e': (frame, t) => {
    const closed = t > 0.42 && t < 0.62;
    const way = t <= 0.42 ? smooth(t / 0.4) : 0;
    // Read only from 0.62 on: it starts at 0, where the cork sits 18 units along both axes as in
    // the closed stage, overshoots to 1.2 and settles at 1.
    const pop = keys(t, [0, 1], [0.62, 0], [0.76, 1.2], [0.88, 0.96], [1, 1]);
    // Three stages: the cork drifts off and fades out, appears in the closed bottle, then shoots
    // out. The last turn holds the product (1 - pop) * pop, which is 0 at both ends, so the stages
    // join without a jerk.
    const cork = closed
      ? { x: 18, y: 18, fade: smooth((t - 0.44) / 0.06) }
      : t <= 0.42
        ? {
            x: -12 * way,
            y: -16 * way,
            turn: -150 * way,
            fade: clamp(1.8 - 1.8 * way),
            at: [20, 22],
          }
        : { x: 18 * (1 - pop), y: 18 * (1 - pop), turn: -40 * (1 - pop) * pop, at: [20, 22] };
    frame.move([9, 10], cork);
    const foam = keys(
      t,
      [0, 1],
      [0.25, 1.1],
      [0.42, 0.01],
      [0.62, 0.01],
      [0.74, 1.25],
      [0.86, 1],
      [1, 1],
    );
    frame.move([7, 8], { grow: foam, turn: 5 * wave(t, 3), at: [40, 40] });
    const shiver = bump(t, 0.44, 0.64) * wave(t, 16);
    const kick = bump(t, 0.62, 0.8);
    frame.move([0, 1, 2, 3, 4, 5, 6], {
      x: 4 * kick,
      y: 4 * kick,
      turn: 2.2 * shiver,
      at: [95, 108],
    });
    for (const [angle, far, late] of [
      [3.5, 40, 0],
      [3.9, 50, 0.03],
      [4.3, 46, 0.01],
      [4.7, 38, 0.05],
      [3.1, 30, 0.04],
      [4.1, 34, 0.07],
    ]) {
      // The outward reach is complete at about 0.83 of the flight, while the pull downwards grows
      // with the square, so drops fly out and then sink. Before its start a drop has size 0 and
      // draws nothing.
      const own = clamp((t - 0.63 - late) / 0.34);
      frame.add(
        dot({
          x: 38 + Math.cos(angle) * far * smooth(own * 1.2),
          y: 36 + Math.sin(angle) * far * smooth(own * 1.2) + 26 * own * own,
          size: own > 0 ? 0.95 - 0.3 * own : 0,
          fade: own < 1 ? 2 - 2 * own : 0,
          color: late > 0.03 ? '#fff59d' : '#ffd54f',
        }),
      );
    }
    frame.add(
      gleams(t, [
        [96, 20, 0.66, 1.2],
        [114, 52, 0.78, 0.9],
        [22, 92, 0.1, 0.9],
      ]),
    );
  },

  // Butterfly: beats its wings.
  '1f98b': (frame, t) => {
    const beat = pulse(t, 4);
    const lift = 4 * wave(t, 4, 0.15) + 3 * wave(t);
    frame.bend((x, y) => {
      // The axis leans, so the wings fold towards a slanted middle. At full beat a point 50 units
      // away comes in to 22 and rises by 11.
      const middle = 64 + (y - 46) * 0.12;
      return [
        middle + (x - middle) * (1 - 0.56 * beat),
        y - lift - Math.abs(x - middle) * 0.22 * beat,
      ];
    });
    // These parts take the same lift as the wings but no fold; with another lift they would come
    // apart from them.
    for (const name of [0, 10, 11, 12]) frame.bend((x, y) => [x, y - lift], name);
    frame.bend((x, y) => [x + (x - 62) * 0.16 * wave(t, 4) * between(y, 42, 8), y - lift], 9);
    frame.add(
      gleams(
        t,
        [
          [14, 108, 0.1, 0.9],
          [118, 112, 0.45, 1],
          [66, 4, 0.75, 0.8],
        ],
        '#81d4fa',
      ),
    );
  },
};

export default things;
