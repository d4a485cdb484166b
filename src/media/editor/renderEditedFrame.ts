/*
 * Draws a source with its edits onto a canvas of any size, in a fixed order: the cropped, turned
 * and flipped picture with its colours changed, then strokes and texts, then white beneath it all.
 * Colours are changed by the filter of the canvas or by a single matrix applied to the pixels, and
 * both ways have to describe the same steps. Positions and breadths are fractions, so the canvas
 * alone decides the resolution.
 */
import { type EditFilter, isOnItsSide, type MediaEdits, type MediaInfo } from './mediaEdits';

type FrameContext = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
export type FrameSource = HTMLImageElement | HTMLVideoElement | ImageBitmap;
type Light = Pick<MediaEdits, 'brightness' | 'contrast' | 'saturation' | 'filter'>;

/**
 * Each entry has a counterpart in presetMatrices with the same steps in the same order. Changing
 * one alone makes photos differ between browsers.
 */
const presetCss: Readonly<Record<EditFilter, string>> = {
  none: '',
  mono: 'grayscale(1)',
  warm: 'sepia(.2) saturate(1.08)',
  cool: 'hue-rotate(12deg)',
  vivid: 'saturate(1.15) contrast(1.08)',
  vintage: 'sepia(.35) contrast(.92)',
};

export function mediaFilterCss({ brightness, contrast, saturation, filter }: Light): string {
  const light = `brightness(${brightness}) contrast(${contrast}) saturate(${saturation})`;
  return `${light} ${presetCss[filter]}`.trimEnd();
}

/** Three rows of factors for red, green and blue, each followed by what is added. */
type ColorMatrix = readonly (readonly [number, number, number, number])[];

/**
 * At 1 this leaves colours alone; at 0 all three rows become 0.213, 0.715, 0.072 and the result is
 * grey. The factors of a row add up to 1 at any strength, so greys stay as they are.
 */
const saturate = (s: number): ColorMatrix => [
  [0.213 + 0.787 * s, 0.715 - 0.715 * s, 0.072 - 0.072 * s, 0],
  [0.213 - 0.213 * s, 0.715 + 0.285 * s, 0.072 - 0.072 * s, 0],
  [0.213 - 0.213 * s, 0.715 - 0.715 * s, 0.072 + 0.928 * s, 0],
];

const scaleLight = (factor: number, added: number): ColorMatrix => [
  [factor, 0, 0, added],
  [0, factor, 0, added],
  [0, 0, factor, added],
];

/**
 * Pivots on the middle of the range, 127.5. With 0.9, 12.75 is added: black rises to 12.75 and
 * white falls to 242.25.
 */
const contrastBy = (k: number) => scaleLight(k, 127.5 * (1 - k));

const sepia = (m: number): ColorMatrix => [
  [1 - m + 0.393 * m, 0.769 * m, 0.189 * m, 0],
  [0.349 * m, 1 - m + 0.686 * m, 0.168 * m, 0],
  [0.272 * m, 0.534 * m, 1 - m + 0.131 * m, 0],
];

/**
 * The angle is in radians. The factors of cos and sin cancel out along each row, so greys keep
 * their value here too.
 */
function rotateHue(angle: number): ColorMatrix {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [
    [
      0.213 + 0.787 * cos - 0.213 * sin,
      0.715 - 0.715 * cos - 0.715 * sin,
      0.072 - 0.072 * cos + 0.928 * sin,
      0,
    ],
    [
      0.213 - 0.213 * cos + 0.143 * sin,
      0.715 + 0.285 * cos + 0.14 * sin,
      0.072 - 0.072 * cos - 0.283 * sin,
      0,
    ],
    [
      0.213 - 0.213 * cos - 0.787 * sin,
      0.715 - 0.715 * cos + 0.715 * sin,
      0.072 + 0.928 * cos + 0.072 * sin,
      0,
    ],
  ];
}

/**
 * Math.PI / 15 is the 12 degrees of the CSS preset.
 */
const presetMatrices: Readonly<Record<EditFilter, readonly ColorMatrix[]>> = {
  none: [],
  mono: [saturate(0)],
  warm: [sepia(0.2), saturate(1.08)],
  cool: [rotateHue(Math.PI / 15)],
  vivid: [saturate(1.15), contrastBy(1.08)],
  vintage: [sepia(0.35), contrastBy(0.92)],
};

/** One matrix that does what `first` and then `second` do. */
const chain = (first: ColorMatrix, second: ColorMatrix): ColorMatrix =>
  second.map(([r, g, b, added]) => {
    // Multiplies the rows of `second` with a column of `first`. Column 3 carries what `first`
    // adds, scaled by `second`: brightness 1.1 followed by contrast 0.9 gives a factor of 0.99 and
    // adds 12.75.
    const column = (at: 0 | 1 | 2 | 3) =>
      [r, g, b].reduce((sum, factor, row) => sum + factor * (first[row]?.[at] ?? 0), 0);
    return [column(0), column(1), column(2), column(3) + added] as const;
  });

/** The filters of `mediaFilterCss`, for browsers whose canvases have none. */
export function applyPixelFilters(context: FrameContext, edits: Light): void {
  const { brightness, contrast, saturation, filter } = edits;
  // The order matters and follows mediaFilterCss: brightness as the start of the reduction, then
  // contrast, saturation and the preset.
  const steps = [contrastBy(contrast), saturate(saturation), ...presetMatrices[filter]];
  const [red, green, blue] = steps.reduce(chain, scaleLight(brightness, 0));
  if (!red || !green || !blue) return;
  const { width, height } = context.canvas;
  const image = context.getImageData(0, 0, width, height);
  // Its bytes are rounded and clamped when they are stored.
  const { data } = image;
  for (let at = 0; at < data.length; at += 4) {
    // All three are read before any is written, since every new channel depends on all the old
    // ones. The fourth byte, alpha, is left alone, so transparent places can still receive white
    // later.
    const [r = 0, g = 0, b = 0] = [data[at], data[at + 1], data[at + 2]];
    data[at] = red[0] * r + red[1] * g + red[2] * b + red[3];
    data[at + 1] = green[0] * r + green[1] * g + green[2] * b + green[3];
    data[at + 2] = blue[0] * r + blue[1] * g + blue[2] * b + blue[3];
  }
  context.putImageData(image, 0, 0);
}

function drawEditOverlays(
  context: FrameContext,
  { strokes, texts }: Pick<MediaEdits, 'strokes' | 'texts'>,
): void {
  const { width, height } = context.canvas;
  const shortSide = Math.min(width, height);
  context.save();
  context.filter = 'none';
  context.lineCap = 'round';
  context.lineJoin = 'round';
  for (const { points, color, width: breadth } of strokes) {
    context.strokeStyle = color;
    context.lineWidth = breadth * shortSide;
    context.beginPath();
    // On an empty path the first lineTo merely sets the starting point, so no moveTo is needed.
    for (const { x, y } of points) context.lineTo(x * width, y * height);
    // A line without length is not drawn, and a single point would be no dot.
    const [first] = points;
    if (points.length === 1 && first) context.lineTo(first.x * width + 0.01, first.y * height);
    context.stroke();
  }
  context.textAlign = 'center';
  context.shadowColor = '#000a';
  context.shadowBlur = 3;
  for (const { value, x, y, size, color } of texts) {
    context.font = `700 ${size * shortSide}px sans-serif`;
    context.fillStyle = color;
    // Signs and digits before the first letter are passed over, so “12 a” runs left to right,
    // while a text that begins with a Hebrew or Arabic letter runs right to left.
    context.direction = /^\P{L}*[\u0590-\u08ff]/u.test(value) ? 'rtl' : 'ltr';
    // The last argument squeezes a long line to 95% of the width instead of letting it run off the
    // picture.
    context.fillText(value, x * width, y * height, width * 0.95);
  }
  context.restore();
}

/** Draws a photo, or the present picture of a video, onto the whole canvas as it will be sent. */
export function renderEditedFrame(
  context: FrameContext,
  source: FrameSource,
  info: MediaInfo,
  edits: MediaEdits,
): void {
  const { width, height } = context.canvas;
  const { crop, rotation, flipX, flipY } = edits;
  const hasFilters = 'filter' in context;
  context.save();
  // The white at the end goes beneath what is there already, so remains of an earlier frame would
  // show through a transparent picture.
  context.clearRect(0, 0, width, height);
  context.translate(width / 2, height / 2);
  // Canvas transforms act on the drawing in reverse: the picture is turned first and flipped
  // afterwards, along the axes of the finished frame. Swapping these two lines would mirror a
  // picture on its side along the wrong axis.
  context.scale(flipX ? -1 : 1, flipY ? -1 : 1);
  context.rotate((rotation * Math.PI) / 180);
  if (hasFilters) context.filter = mediaFilterCss(edits);
  // Sides are measured before the turn. For a canvas of 200 by 100 and a quarter turn, the picture
  // is drawn 100 wide and 200 high, and the rotation makes it fit.
  const [across, down] = isOnItsSide(edits) ? [height, width] : [width, height];
  context.drawImage(
    source,
    crop.x * info.width,
    crop.y * info.height,
    crop.w * info.width,
    crop.h * info.height,
    -across / 2,
    -down / 2,
    across,
    down,
  );
  context.restore();
  if (!hasFilters) applyPixelFilters(context, edits);
  // Comes after the colours are done and the turn is undone, so paint keeps its chosen colour and
  // its fractions count from the corner of the finished frame.
  drawEditOverlays(context, edits);
  // Keeps the blending mode from leaking into the next frame drawn on this context.
  context.save();
  // JPEG has no transparency, and what shows through would turn black.
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  context.restore();
}
