/** The drawing has 480 × 600 units; the creature stands on this line. */
const GROUND = 566;
/**
 * Half of the 480 units of width. What comes in pairs stands at MIDDLE + side * distance, so both
 * halves mirror around this line.
 */
const MIDDLE = 240;

/**
 * Half widths and half heights of head, body and eyes; an ear has a half width, a length and a lean in degrees. The
 * colour is hue, saturation and lightness of the fur.
 */
export const stages = {
  newborn: {
    head: [132, 114],
    body: [84, 60],
    ear: [36, 62, 30],
    eye: [25, 30],
    fur: [228, 64, 79],
    tilt: -4,
    blush: 0.85,
    shell: true,
    smile: 'open',
  },
  kid: {
    head: [130, 110],
    body: [90, 84],
    ear: [38, 98, 25],
    eye: [26, 32],
    fur: [228, 66, 75],
    tilt: 4,
    tail: 0.66,
    foot: 29,
    blush: 0.8,
    smile: 'open',
  },
  teen: {
    head: [124, 105],
    body: [92, 108],
    ear: [36, 130, 21],
    eye: [24, 30],
    fur: [230, 64, 71],
    tilt: -3,
    tail: 0.88,
    foot: 31,
    blush: 0.6,
    smile: 'open',
    tuft: true,
    scarf: true,
  },
  young: {
    head: [127, 108],
    body: [103, 126],
    ear: [38, 148, 19],
    eye: [24, 30],
    fur: [232, 62, 67],
    tilt: 3,
    tail: 1.05,
    foot: 34,
    blush: 0.5,
    smile: 'soft',
    tuft: true,
    stars: true,
  },
  old: {
    head: [130, 109],
    body: [112, 122],
    ear: [40, 134, 36],
    eye: [22, 25],
    fur: [228, 30, 81],
    tilt: -3,
    tail: 1,
    foot: 34,
    blush: 0.55,
    smile: 'soft',
    stars: true,
    beard: true,
  },
  mythic: {
    head: [129, 110],
    body: [106, 130],
    ear: [40, 162, 21],
    eye: [25, 31],
    fur: [246, 72, 66],
    tilt: 2,
    tail: 1.2,
    foot: 34,
    blush: 0.6,
    smile: 'soft',
    tuft: true,
    stars: true,
    mythic: true,
  },
};

const colour = (hue, saturation, lightness) => `hsl(${hue},${saturation}%,${lightness}%)`;
/**
 * Calls `draw` with -1 for the left and 1 for the right, and joins the two strings. The right one
 * comes later, so it lies on top where they meet.
 */
const bothSides = (draw) => draw(-1) + draw(1);

/**
 * The path is drawn around 0,0 with its points one unit away, so `size` is the distance from the
 * centre to a point: a star of size 9 at x 240 reaches from 231 to 249. `x` and `y` are not
 * scaled, because the translation stands first.
 */
export const star = (x, y, size, fill, opacity = 1) =>
  `<path transform="translate(${x} ${y}) scale(${size})" d="M0-1C.12-.2.2-.12 1 0 .2.12.12.2 0 1-.12.2-.2.12-1 0-.2-.12-.12-.2 0-1Z" fill="${fill}" opacity="${opacity}"/>`;

/**
 * Before it is turned, the crescent bulges to the left and opens to the right. `turn` is in
 * degrees, clockwise: -90 lays it on its back with the horns up, as on the forehead.
 */
export const moon = (x, y, size, fill, turn = -24) =>
  `<path transform="translate(${x} ${y}) rotate(${turn}) scale(${size})" d="M.35-.94A1 1 0 1 0 .35.94 .78.78 0 1 1 .35-.94Z" fill="${fill}"/>`;

export const stop = (offset, fill, opacity = 1) =>
  `<stop offset="${offset}" stop-color="${fill}" stop-opacity="${opacity}"/>`;

/**
 * The ids defined here are what every `url(#…)` in the other functions refers to, so each picture
 * has to begin with this block, or its fills and blurs find nothing. Ids hold for a whole
 * document: two of these pictures inlined in one page would share the colours of the first. The
 * blurs get a margin of 30% instead of the usual 10%, which gives soft edges more room before they
 * are cut.
 */
function colours({ fur: [hue, saturation, lightness], mythic }) {
  // The cap keeps pale fur from turning into plain white: the old stage has a lightness of 81, and
  // 81 + 17 = 98 becomes 96. The newborn just reaches it with 79 + 17.
  const light = colour(hue - 12, saturation + 12, Math.min(96, lightness + 17));
  return `<defs>
    <radialGradient id="fur" cx=".36" cy=".2" r=".98">${stop(0, light)}${stop(0.5, colour(hue, saturation, lightness))}${stop(1, colour(hue + 14, saturation, lightness - 21))}</radialGradient>
    <radialGradient id="paw" cx=".4" cy=".2" r="1">${stop(0, colour(hue, saturation, lightness + 4))}${stop(1, colour(hue + 16, saturation, lightness - 24))}</radialGradient>
    <radialGradient id="cream" cx=".42" cy=".25" r=".9">${stop(0, '#fffaf0')}${stop(1, colour(hue - 14, 52, 86))}</radialGradient>
    <linearGradient id="ear" x1="0" y1="0" x2="0" y2="1">${stop(0, mythic ? '#ffe9a8' : '#ffc9c4')}${stop(1, colour(hue + 44, 62, 76))}</linearGradient>
    <linearGradient id="tip" x1="0" y1="0" x2="0" y2="1">${stop(0, '#fff3cf')}${stop(0.12, '#fff3cf', 0.85)}${stop(0.42, '#fff3cf', 0)}</linearGradient>
    <radialGradient id="iris" cx=".5" cy=".86" r=".86">${stop(0, mythic ? '#b49bff' : '#7fa0ff')}${stop(0.42, mythic ? '#5a3fb8' : '#3a4aa6')}${stop(0.8, '#1f2048')}${stop(1, '#14152f')}</radialGradient>
    <radialGradient id="blush">${stop(0, '#ff8fa3', 0.75)}${stop(1, '#ff8fa3', 0)}</radialGradient>
    <radialGradient id="glow">${stop(0, '#fff0b8', 0.85)}${stop(0.35, '#ffe08a', 0.28)}${stop(1, '#ffe08a', 0)}</radialGradient>
    <linearGradient id="wing" x1="0" y1="1" x2="0" y2="0">${stop(0, '#6a55e0')}${stop(0.6, '#b7a6ff')}${stop(1, '#fff0b8')}</linearGradient>
    <linearGradient id="beard" x1="0" y1="0" x2="0" y2="1">${stop(0, '#fff')}${stop(1, '#dde2f4')}</linearGradient>
    <linearGradient id="scarf" x1="0" y1="0" x2="0" y2="1">${stop(0, '#ffc07a')}${stop(1, '#e98a4a')}</linearGradient>
    <filter id="soft" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="7"/></filter>
    <filter id="softer" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="3"/></filter>
  </defs>`;
}

/**
 * Anything outside 480 × 600 is cut off. Both sizes that are saved have the same 4:5 shape, so the
 * drawing is scaled without being stretched.
 */
const picture = (content) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 480 600" width="480" height="600">${content}</svg>`;

const shadow = (width) =>
  `<ellipse cx="${MIDDLE}" cy="${GROUND}" rx="${width}" ry="15" fill="#0b0b20" opacity=".3" filter="url(#soft)"/>`;

/** Where body and head are, from the ground up. */
function places({ head: [, headHeight], body: [, bodyHeight] }) {
  // The centre of the body, with its lower edge 6 units above the ground. For the newborn: 566 -
  // 60 - 6 = 500.
  const body = GROUND - bodyHeight - 6;
  // The two heights count for 0.62 each, so head and body overlap by 0.38 of their sum and no
  // stage gets a gap at the neck. For the newborn: 500 - 37.2 - 70.7 = 392.1, so the head ends at
  // about 506, while the body begins at 440.
  return { body, head: body - bodyHeight * 0.62 - headHeight * 0.62 };
}

/**
 * The ear is drawn upright from its root at 0,0 and then leans outwards, as `side` also turns the
 * sign of the angle. The root lies inside the outline of the head, which `drawHead` draws later
 * and which hides the open lower end.
 */
function drawEar({ head: [headWidth, headHeight], ear: [width, length, lean] }, y, side) {
  // `by` narrows the ear and `end` is the height of its tip, so one shape serves for the outside
  // and the inside. The newborn's inside is 36 * 0.56 = 20.2 wide to each side and ends at 62 *
  // 0.82 = 50.8. The bulge stays at half the full length in both.
  const outline = (by, end) =>
    `M${-width * by} 18C${-width * by * 1.25} ${-length * 0.5} ${-width * by * 0.5} ${-end * 1.02} 0 ${-end}C${width * by * 0.5} ${-end * 1.02} ${width * by * 1.25} ${-length * 0.5} ${width * by} 18Z`;
  // The light tip is the whole outline once more, under a gradient that has faded out at 42% of
  // the height. Ears of 70 or less go without: of all stages only the newborn, with 62.
  return `<g transform="translate(${MIDDLE + side * headWidth * 0.52} ${y - headHeight * 0.62}) rotate(${side * lean})">
    <path d="${outline(1, length)}" fill="url(#fur)"/>
    <path d="${outline(0.56, length * 0.82)}" fill="url(#ear)" opacity=".92"/>
    ${length > 70 ? `<path d="${outline(1, length)}" fill="url(#tip)"/>` : ''}</g>`;
}

/**
 * Takes the same arguments as `drawOpenEye`, so that `drawFace` can put either in the same place.
 * Only this one needs `side`, to set the lash at the outer corner.
 */
function drawClosedEye(x, y, [width, height], side) {
  const lash = (from, to) =>
    `<path d="M${x + side * from} ${y + height * 0.3}l${side * to} 6" stroke="#2b2850" stroke-width="4.5" stroke-linecap="round"/>`;
  return `<path d="M${x - width} ${y + height * 0.08}Q${x} ${y + height * 0.92} ${x + width} ${y + height * 0.08}" stroke="#2b2850" stroke-width="6" fill="none" stroke-linecap="round"/>${lash(width * 0.86, 9)}`;
}

/**
 * Here nothing depends on the side: the large highlight is at the upper left in both eyes, so that
 * they look lit from one place. Mirroring one eye would break that.
 */
function drawOpenEye(x, y, [width, height]) {
  return `<g transform="translate(${x} ${y})">
    <ellipse rx="${width}" ry="${height}" fill="url(#iris)"/>
    <path d="M${-width * 0.72} ${height * 0.42}Q0 ${height * 1.16} ${width * 0.72} ${height * 0.42}Q0 ${height * 0.8} ${-width * 0.72} ${height * 0.42}Z" fill="#c9d8ff" opacity=".5"/>
    <ellipse cx="${-width * 0.28}" cy="${-height * 0.36}" rx="${width * 0.4}" ry="${height * 0.36}" fill="#fff"/>
    <circle cx="${width * 0.42}" cy="${height * 0.3}" r="${width * 0.19}" fill="#fff" opacity=".95"/>
    <circle cx="${-width * 0.4}" cy="${height * 0.4}" r="${width * 0.1}" fill="#fff" opacity=".8"/>
    <path d="M${-width * 0.98} ${-height * 0.3}Q0 ${-height * 1.42} ${width * 0.98} ${-height * 0.3}" stroke="#221f48" stroke-width="4" fill="none" stroke-linecap="round"/></g>`;
}

/**
 * Only the position follows the height of the head; nose and mouth have the same size in all
 * stages. With a height of 114, the nose begins 34 units below the centre of the head and the
 * mouth 49.
 */
function drawMouth(y, height, smile) {
  const nose = `<path d="M${MIDDLE - 8} ${y + height * 0.3}q8-5.5 16 0q-2 9-8 9q-6 0-8-9Z" fill="#4b416f"/><ellipse cx="${MIDDLE - 2}" cy="${y + height * 0.3 + 1}" rx="3.5" ry="1.5" fill="#fff" opacity=".55"/>`;
  const top = y + height * 0.43;
  const lips = `<path d="M${MIDDLE - 17} ${top - 1}q8.5 11 17 1q8.5 10 17-1" stroke="#3a3560" stroke-width="4.5" fill="none" stroke-linecap="round" stroke-linejoin="round"/>`;
  // Any value other than 'soft' leads to the open mouth, a missing one as well. There the lips
  // come after the mouth and the tongue, to cover their upper edge.
  if (smile === 'soft') return lips + nose;
  return `<path d="M${MIDDLE - 11} ${top + 4}Q${MIDDLE} ${top + 2} ${MIDDLE + 11} ${top + 4}Q${MIDDLE + 9} ${top + 22} ${MIDDLE} ${top + 22}Q${MIDDLE - 9} ${top + 22} ${MIDDLE - 11} ${top + 4}Z" fill="#5a3358"/><ellipse cx="${MIDDLE}" cy="${top + 17}" rx="6.5" ry="5" fill="#ff9aa8"/>${lips}${nose}`;
}

/**
 * `y` is the centre of the head. The eyes stand at 0.42 of its half width and 0.1 of its half
 * height; `drawCreature` repeats these two numbers for the cut-out around closed eyes, so they
 * have to change together.
 */
function drawFace(stage, y, areEyesClosed) {
  const [width, height] = stage.head;
  const drawEye = areEyesClosed ? drawClosedEye : drawOpenEye;
  const cheeks = bothSides(
    (side) =>
      `<ellipse cx="${MIDDLE + side * width * 0.67}" cy="${y + height * 0.44}" rx="27" ry="17" fill="url(#blush)" opacity="${stage.blush}"/>`,
  );
  const [eyeWidth, eyeHeight] = stage.eye;
  // Raised a little, as of somebody who hopes that you stay.
  const drawBrow = (side) =>
    `<path transform="translate(${MIDDLE + side * width * 0.42} ${y + height * 0.1}) scale(${side} 1)" d="M${-eyeWidth * 0.5} ${-eyeHeight * 1.56}Q${eyeWidth * 0.2} ${-eyeHeight * 1.66} ${eyeWidth * 0.72} ${-eyeHeight * 1.3}" stroke="#3a3a86" stroke-width="5" fill="none" stroke-linecap="round" opacity=".42"/>`;
  const eyes = bothSides((side) =>
    drawEye(MIDDLE + side * width * 0.42, y + height * 0.1, stage.eye, side),
  );
  // A bearded stage gets white brows from `drawHead` instead; with these as well it would have two
  // pairs.
  const brows = stage.beard ? '' : bothSides(drawBrow);
  return cheeks + brows + eyes + drawMouth(y, height, stage.smile);
}

/** Soft fur at the cheeks, which takes the ball out of the head. */
function drawCheekFur([width, height], y) {
  // Drawn for the right side and mirrored by `scale(side 1)`, which also mirrors the turn. The
  // thick end starts at 0.9 of the half width, inside the head, which is drawn over it.
  const lock = (side, down, length, turn) =>
    `<path transform="translate(${MIDDLE + side * width * 0.9} ${y + height * down}) scale(${side} 1) rotate(${turn})" d="M-20-17C0-18 ${length * 0.8}-12 ${length} 2C${length * 0.5} 12 0 16-20 15Z" fill="url(#fur)"/>`;
  return bothSides((side) => lock(side, 0.42, 26, 14) + lock(side, 0.6, 24, 36));
}

/**
 * Builds the head upright around its centre `y`; the tilt is applied by `drawCreature` to the
 * result as a whole, so that ears, beard and face move along.
 */
function drawHead(stage, y, areEyesClosed) {
  const [width, height] = stage.head;
  const [hue, saturation, lightness] = stage.fur;
  const outline = `M${MIDDLE} ${y - height}C${MIDDLE + width * 0.66} ${y - height} ${MIDDLE + width} ${y - height * 0.5} ${MIDDLE + width * 1.02} ${y + height * 0.12}C${MIDDLE + width * 1.08} ${y + height * 0.7} ${MIDDLE + width * 0.52} ${y + height} ${MIDDLE} ${y + height}C${MIDDLE - width * 0.52} ${y + height} ${MIDDLE - width * 1.08} ${y + height * 0.7} ${MIDDLE - width * 1.02} ${y + height * 0.12}C${MIDDLE - width} ${y - height * 0.5} ${MIDDLE - width * 0.66} ${y - height} ${MIDDLE} ${y - height}Z`;
  const tuft = stage.tuft
    ? `<path transform="translate(${MIDDLE} ${y - height})" d="M-30 10C-26-22-6-34 12-40C4-24 12-16 30-22C22-6 26 2 34 10Z" fill="url(#fur)"/>`
    : '';
  // The height of the mark on the forehead, not of the eyebrows: 0.56 of the half height above the
  // centre.
  const brow = y - height * 0.56;
  const mark = stage.mythic
    ? `<circle cx="${MIDDLE}" cy="${brow}" r="66" fill="url(#glow)"/>${moon(MIDDLE, brow, 22, '#fff0b8', -90)}`
    : moon(MIDDLE, brow, stage.shell ? 12 : 15, '#fff3cf', -90);
  const beard = stage.beard ? drawBeard(y, height) : '';
  const brows = stage.beard
    ? bothSides(
        (side) =>
          `<path transform="translate(${MIDDLE + side * width * 0.42} ${y - height * 0.3}) scale(${side} 1)" d="M-27 8C-16-14 14-16 34 10C16-2-8-2-27 8Z" fill="#fff" opacity=".96"/>`,
      )
    : '';
  // The order is the depth. Ears, tuft and cheek fur come before the outline, which covers their
  // roots. The first dark ellipse is the shadow that the chin casts on the body: its upper part
  // disappears under the head. The face lies over the beard, or the mouth would be buried, and the
  // white brows come last.
  return `${bothSides((side) => drawEar(stage, y, side))}${tuft}
    <ellipse cx="${MIDDLE}" cy="${y + height * 0.96}" rx="${width * 0.62}" ry="16" fill="${colour(hue + 20, saturation, lightness - 34)}" opacity=".35" filter="url(#soft)"/>
    ${drawCheekFur(stage.head, y)}
    <path d="${outline}" fill="url(#fur)"/>
    <ellipse cx="${MIDDLE}" cy="${y + height * 0.52}" rx="${width * 0.6}" ry="${height * 0.4}" fill="url(#cream)" opacity=".72" filter="url(#soft)"/>
    <ellipse cx="${MIDDLE - width * 0.4}" cy="${y - height * 0.62}" rx="${width * 0.3}" ry="${height * 0.14}" transform="rotate(-22 ${MIDDLE - width * 0.4} ${y - height * 0.62})" fill="#fff" opacity=".32" filter="url(#softer)"/>
    ${mark}${beard}${drawFace(stage, y, areEyesClosed)}${brows}`;
}

function drawBeard(y, height) {
  const lock = (x, down, width, length, turn) =>
    `<path transform="translate(${MIDDLE + x} ${y + height * down}) rotate(${turn})" d="M${-width} 0C${-width * 1.1} ${length * 0.5} ${-width * 0.3} ${length * 0.86} 0 ${length}C${width * 0.3} ${length * 0.86} ${width * 1.1} ${length * 0.5} ${width} 0C${width * 0.5} ${-width * 0.5} ${-width * 0.5} ${-width * 0.5} ${-width} 0Z" fill="url(#beard)"/>`;
  // Each row is x, height on the head, half width, length and turn. The locks fan outwards, since
  // a positive turn swings a hanging lock to the left. The outer ones come first, so that the
  // longest, in the middle, lies over them all.
  return [
    [-54, 0.66, 17, 48, 30],
    [54, 0.66, 17, 48, -30],
    [-32, 0.7, 21, 72, 14],
    [32, 0.7, 21, 72, -14],
    [0, 0.72, 26, 92, 0],
  ]
    .map((place) => lock(...place))
    .join('');
}

/**
 * Scaled from its root, 34 units above the ground, so a larger tail grows up and to the right
 * without leaving its place. At size 1 it rises 150 units, at 1.2 it rises 180. It has to come
 * before the body, which hides the root.
 */
const drawTail = (size, x) =>
  `<g transform="translate(${x} ${GROUND - 34}) scale(${size})"><path d="M-30 10C30 42 106 18 112-46C116-92 84-128 62-150C66-110 52-92 30-78C0-60-34-40-30 10Z" fill="url(#fur)"/><path d="M62-150C84-128 116-92 112-46C104-62 92-58 86-72C78-66 66-72 56-84C64-104 66-124 62-150Z" fill="#fff6dc" opacity=".95"/></g>`;

/**
 * Takes the measures of the body, not of the head. A feather points up before it is turned: 60
 * degrees lifts it outwards, 112 lets it hang below the horizontal. With the body of the mythic
 * stage the middle one ends near x 470, so longer feathers or a wider body soon touch the edge of
 * the picture at 480.
 */
function drawWings([width, height], y) {
  const feather = (side, turn, length, breadth, opacity) =>
    `<path transform="translate(${MIDDLE + side * width * 0.72} ${y - height * 0.18}) rotate(${side * turn})" d="M0 0C${breadth} ${-length * 0.3} ${breadth * 0.9} ${-length * 0.8} 0 ${-length}C${-breadth * 0.9} ${-length * 0.8} ${-breadth} ${-length * 0.3} 0 0Z" fill="url(#wing)" opacity="${opacity}"/>`;
  return bothSides(
    (side) =>
      feather(side, 112, 126, 30, 0.8) +
      feather(side, 86, 154, 34, 0.88) +
      feather(side, 60, 168, 36, 0.96),
  );
}

function drawBody(stage, y) {
  const [width, height] = stage.body;
  const outline = `M${MIDDLE} ${y - height}C${MIDDLE + width * 0.74} ${y - height} ${MIDDLE + width * 1.04} ${y - height * 0.1} ${MIDDLE + width} ${y + height * 0.46}C${MIDDLE + width * 0.96} ${y + height * 0.92} ${MIDDLE + width * 0.5} ${y + height} ${MIDDLE} ${y + height}C${MIDDLE - width * 0.5} ${y + height} ${MIDDLE - width * 0.96} ${y + height * 0.92} ${MIDDLE - width} ${y + height * 0.46}C${MIDDLE - width * 1.04} ${y - height * 0.1} ${MIDDLE - width * 0.74} ${y - height} ${MIDDLE} ${y - height}Z`;
  // Called only for stages without a shell. The newborn has no `foot` measure, and its feet would
  // come out as NaN.
  const drawFoot = (side) => {
    const x = MIDDLE + side * width * 0.46;
    const toe = (at) =>
      `<path d="M${x + at} ${GROUND - 4}v8" stroke="#2b2850" stroke-width="3" stroke-linecap="round" opacity=".35"/>`;
    return `<ellipse cx="${x}" cy="${GROUND - 8}" rx="${stage.foot * 1.14}" ry="${stage.foot * 0.68}" fill="url(#paw)"/>${toe(-8)}${toe(8)}`;
  };
  /** The paws are held together before the chest, as by somebody who waits for you. */
  const drawArm = (side) =>
    `<g transform="translate(${MIDDLE + side * width * 0.74} ${y - height * 0.2}) rotate(${side * 24})"><ellipse rx="${width * 0.21}" ry="${height * 0.38}" cy="${height * 0.24}" fill="url(#paw)"/></g>`;
  const chest = y - height * 0.3;
  // Four tufts in relative steps, which have to add up: 4 * 0.26 = 1.04 of the half width leads
  // from -0.52 to 0.52, and 0.12 + 0.16 - 0.16 - 0.12 = 0 returns to the height of the chest.
  // Otherwise the curve that closes the shape would start askew.
  const fluff = `<path d="M${MIDDLE - width * 0.52} ${chest}q${width * 0.16} ${height * 0.3} ${width * 0.26} ${height * 0.12}q${width * 0.1} ${height * 0.34} ${width * 0.26} ${height * 0.16}q${width * 0.16} ${height * 0.18} ${width * 0.26} ${-height * 0.16}q${width * 0.1} ${height * 0.18} ${width * 0.26} ${-height * 0.12}Q${MIDDLE} ${chest - height * 0.5} ${MIDDLE - width * 0.52} ${chest}Z" fill="#fffaf0" opacity=".9"/>`;
  const stars = stage.stars
    ? star(MIDDLE - width * 0.72, y + height * 0.5, 8, '#fff3cf', 0.85) +
      star(MIDDLE + width * 0.76, y + height * 0.36, 7, '#fff3cf', 0.8) +
      star(MIDDLE + width * 0.7, y + height * 0.62, 5, '#fff3cf', 0.7)
    : '';
  // The feet come first so that the body covers their upper part, and the arms last so that they
  // lie over the chest.
  return `${stage.shell ? '' : bothSides(drawFoot)}
    <path d="${outline}" fill="url(#fur)"/>
    <ellipse cx="${MIDDLE}" cy="${y + height * 0.3}" rx="${width * 0.62}" ry="${height * 0.6}" fill="url(#cream)" opacity=".94"/>
    ${stage.shell ? '' : fluff}${stars}${bothSides(drawArm)}`;
}

/**
 * `y` is near the lower edge of the head. The width is fixed, not taken from the stage, and suits
 * the teen, the only one with a scarf: another body would need other numbers.
 */
function drawScarf(y) {
  return `<path d="M${MIDDLE - 78} ${y - 24}Q${MIDDLE} ${y + 26} ${MIDDLE + 78} ${y - 24}L${MIDDLE + 84} ${y + 2}Q${MIDDLE} ${y + 54} ${MIDDLE - 84} ${y + 2}Z" fill="url(#scarf)"/>
    <path d="M${MIDDLE + 22} ${y + 16}q28 30 24 76l-30 5q2-42-20-68Z" fill="url(#scarf)"/>
    <path d="M${MIDDLE + 18} ${y + 78}l29-5" stroke="#fff3cf" stroke-width="5" opacity=".8"/>`;
}

function drawShell([hue]) {
  const top = GROUND - 74;
  // The broken rim goes from 120 left of the middle to 120 right of it: its eight steps add up to
  // 240 across and to 0 in height, so it ends level with its start. The paws come last, to hold on
  // to the rim from outside.
  return `<path d="M${MIDDLE - 120} ${top}l28-24l28 28l30-30l32 30l32-30l30 30l30-28l30 24C${MIDDLE + 118} ${GROUND - 22} ${MIDDLE + 70} ${GROUND} ${MIDDLE} ${GROUND}C${MIDDLE - 70} ${GROUND} ${MIDDLE - 118} ${GROUND - 22} ${MIDDLE - 120} ${top}Z" fill="url(#cream)"/>
    ${moon(MIDDLE - 58, GROUND - 36, 13, colour(hue, 54, 74))}${star(MIDDLE + 6, GROUND - 30, 12, colour(hue + 20, 54, 76))}${moon(MIDDLE + 66, GROUND - 40, 10, colour(hue, 54, 74), 30)}
    ${bothSides((side) => `<ellipse cx="${MIDDLE + side * 62}" cy="${top - 4}" rx="21" ry="17" fill="url(#paw)"/>`)}`;
}

const sparks = [
  [60, 300, 13],
  [96, 150, 9],
  [408, 210, 12],
  [430, 360, 9],
  [44, 430, 8],
  [372, 90, 8],
  [130, 70, 6],
];

/**
 * With `onlyClosedEyes` the result is no whole creature but a patch for the eyes, transparent
 * elsewhere. It has the same measures and the same tilt as the full picture, and so fits exactly
 * when laid over it.
 */
export function drawCreature(stage, { onlyClosedEyes = false } = {}) {
  const { head, body } = places(stage);
  const [width, height] = stage.head;
  // Turns around a point 0.8 of the half height below the centre of the head, so the head tilts
  // from the neck and does not slide off the body. Negative angles tilt it to the left.
  const neck = `rotate(${stage.tilt} ${MIDDLE} ${head + height * 0.8})`;
  const drawnHead = `<g transform="${neck}">${drawHead(stage, head, onlyClosedEyes)}</g>`;
  if (onlyClosedEyes) {
    const [eyeWidth, eyeHeight] = stage.eye;
    // The margin of 15 and 12 around the eye leaves room for the lashes and hides the open eye
    // beneath: for the newborn the patch reaches 40 to the side, and the lash ends at about 30.
    const lids = bothSides(
      (side) =>
        `<ellipse cx="${MIDDLE + side * width * 0.42}" cy="${head + height * 0.1}" rx="${eyeWidth + 15}" ry="${eyeHeight + 12}"/>`,
    );
    // The cut-out needs the tilt of its own, because it is applied outside the tilted group.
    // Without it, the patch would sit beside the eyes.
    return picture(
      `${colours(stage)}<clipPath id="eyes" transform="${neck}">${lids}</clipPath><g clip-path="url(#eyes)">${drawnHead}</g>`,
    );
  }
  const aura = stage.mythic
    ? `${sparks.map(([x, y, size]) => star(x, y, size, '#ffeeb0', 0.95)).join('')}`
    : '';
  // From back to front. Wings and tail go behind the body, the scarf between body and head, and
  // the shell over everything, so that the newborn sits in it. A measure that a stage leaves out,
  // such as `tail`, leaves out the part.
  return picture(`${colours(stage)}${aura}${shadow(stage.body[0] * 1.25)}
    ${stage.mythic ? drawWings(stage.body, body) : ''}
    ${stage.tail ? drawTail(stage.tail, MIDDLE + stage.body[0] * 0.62) : ''}
    ${drawBody(stage, body)}
    ${stage.scarf ? drawScarf(head + height * 0.98) : ''}
    ${drawnHead}
    ${stage.shell ? drawShell(stage.fur) : ''}`);
}

/**
 * The newborn's palette is there for its gradients and blurs. The outline has fixed coordinates
 * and ends at 566, so a change of GROUND would move the shadow but not the egg.
 */
export function drawEgg() {
  const violet = colour(244, 56, 78);
  const blue = colour(228, 60, 76);
  return picture(`${colours(stages.newborn)}${shadow(130)}
    <path d="M240 226C330 226 384 372 384 446C384 524 322 566 240 566C158 566 96 524 96 446C96 372 150 226 240 226Z" fill="url(#cream)"/>
    <ellipse cx="240" cy="440" rx="138" ry="122" fill="url(#glow)" opacity=".6"/>
    <path d="M240 226C330 226 384 372 384 446C384 524 322 566 240 566C300 540 346 500 346 430C346 350 300 262 240 226Z" fill="${colour(232, 44, 68)}" opacity=".26" filter="url(#softer)"/>
    ${moon(188, 366, 34, blue)}${star(288, 322, 17, violet)}${star(314, 434, 24, blue)}${moon(238, 478, 19, violet, 40)}${star(152, 456, 14, violet)}${star(240, 280, 9, blue)}
    <ellipse cx="178" cy="302" rx="24" ry="50" transform="rotate(24 178 302)" fill="#fff" opacity=".6" filter="url(#softer)"/>`);
}
