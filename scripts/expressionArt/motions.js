// Everything here takes `t`, the place in the loop from 0 to 1, and comes out the same at both ends.

export const clamp = (value, low = 0, high = 1) => Math.min(high, Math.max(low, value));
export const smooth = (value) => clamp(value) ** 2 * (3 - 2 * clamp(value));
export const loop = (value) => ((value % 1) + 1) % 1;
export const mix = (from, to, share) => from + (to - from) * share;

/** A swing from -1 to 1, `times` a loop. */
export const wave = (t, times = 1, late = 0) => Math.sin(2 * Math.PI * (t * times - late));

/** From 0 to 1 and back, between two moments. */
export const bump = (t, from, to) =>
  t <= from || t >= to ? 0 : Math.sin((Math.PI * (t - from)) / (to - from)) ** 2;

/** `times` a loop from 0 to 1 and back. */
export const pulse = (t, times = 1, late = 0) =>
  (1 - Math.cos(2 * Math.PI * (t * times - late))) / 2;

/** The value at `t` among moments and their values, eased between them. */
export function keys(t, ...steps) {
  const next = steps.findIndex(([moment]) => moment >= t);
  if (next <= 0) return steps.at(next === 0 ? 0 : -1)[1];
  const [from, before] = steps[next - 1];
  const [to, after] = steps[next];
  return mix(before, after, smooth((t - from) / (to - from)));
}

/** Two quick beats, as of a heart. */
export const heartbeat = (t) => bump(t, 0.02, 0.2) + 0.6 * bump(t, 0.2, 0.38);

export function rotate(x, y, cx, cy, degrees) {
  const angle = (degrees * Math.PI) / 180;
  const [dx, dy] = [x - cx, y - cy];
  return [
    cx + dx * Math.cos(angle) - dy * Math.sin(angle),
    cy + dx * Math.sin(angle) + dy * Math.cos(angle),
  ];
}

/** Closes eyes for a moment. `eyes` are [shapes, centre]. */
export function blink(frame, t, moment, ...eyes) {
  const shut = bump(t, moment - 0.06, moment + 0.06);
  for (const [shapes, at] of eyes)
    frame.move(shapes, { grow: [1 + 0.1 * shut, 1 - 0.9 * shut], at });
}

/** An eye that winks: it gives way to a happy arc. */
export function wink(frame, shapes, [x, y], shut) {
  frame.move(shapes, {
    grow: [1 + 0.2 * shut, 1 - 0.8 * smooth(shut * 2)],
    at: [x, y],
    fade: shut > 0.5 ? 0 : 1,
  });
  if (shut > 0.5) frame.add(closedEye(x, y, (shut - 0.5) * 2));
}

export const closedEye = (x, y, bent = 1) =>
  `<path d="M${x - 10} ${y + 3}Q${x} ${y + 3 - 13 * bent} ${x + 10} ${y + 3}" fill="none" stroke="#422b0d" stroke-width="5" stroke-linecap="round"/>`;

// Small drawings in the style of the others, each around its own centre.

const place = (markup, { x, y, size = 1, turn = 0, fade = 1 }) =>
  size <= 0.02 || fade <= 0.02
    ? ''
    : `<g transform="translate(${x.toFixed(2)} ${y.toFixed(2)})rotate(${turn.toFixed(1)})` +
      `scale(${size.toFixed(3)})" opacity="${clamp(fade).toFixed(2)}">${markup}</g>`;

export const heart = (where) =>
  place(
    '<path d="M0 9C-5 5-10 1-10-4a5.3 5.3 0 0 1 10-2.6a5.3 5.3 0 0 1 10 2.6C10 1 5 5 0 9z" fill="#f44336"/>' +
      '<path d="M0 9C5 5 10 1 10-4c0-2-1-3.6-2.4-4.5C9-3 5 3 0 9z" fill="#c62828"/>' +
      '<ellipse cx="-5.6" cy="-5" rx="2" ry="1.3" transform="rotate(-40 -5.6 -5)" fill="#ff8a80"/>',
    where,
  );

export const spark = ({ color = '#fdd835', ...where }) =>
  place(
    `<path d="M0-10C1-3 3-1 10 0C3 1 1 3 0 10C-1 3-3 1-10 0C-3-1-1-3 0-10z" fill="${color}"/>`,
    where,
  );

export const tear = (where) =>
  place(
    '<path d="M0-9C3-3 6 0 6 4a6 6 0 0 1-12 0C-6 0-3-3 0-9z" fill="#29b6f6"/>' +
      '<path d="M2.8 1.5c1 2.5 0 4.5-1.6 5" fill="none" stroke="#b3e5fc" stroke-width="1.6" stroke-linecap="round"/>',
    where,
  );

export const dot = ({ color, ...where }) => place(`<circle r="4" fill="${color}"/>`, where);

/** Lines that burst away from a place, `progress` from 0 to 1. */
export function burst({
  x,
  y,
  progress,
  from,
  to,
  lines = 8,
  color = '#ffb300',
  first = 0,
  width = 3.5,
}) {
  if (progress <= 0 || progress >= 1) return '';
  const near = mix(from, to, smooth(progress * 1.1));
  const far = mix(from, to, smooth(progress * 2));
  const drawn = Array.from({ length: lines }, (_, line) => {
    const angle = first + (2 * Math.PI * line) / lines;
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
    return `M${x + dx * near} ${y + dy * near}L${x + dx * far} ${y + dy * far}`;
  });
  return `<path d="${drawn.join('')}" stroke="${color}" stroke-width="${width}" stroke-linecap="round" fill="none"/>`;
}

/** Things that rise one after another, and are gone before they come again. */
export function rising(draw, t, paths) {
  return paths
    .map(([x, y, dx, dy, late, size = 0.7]) => {
      const way = loop(t - late);
      return draw({
        x: x + dx * way + 2.5 * Math.sin(way * 9),
        y: y + dy * way,
        size: size * smooth(way * 4),
        turn: 12 * Math.sin(way * 8),
        fade: 1.6 - 1.7 * way,
      });
    })
    .join('');
}
