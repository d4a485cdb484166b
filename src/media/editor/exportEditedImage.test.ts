/*
 * Runs the export end to end in a browser: pictures drawn here go through the worker, come back as
 * JPEG files and are decoded again. The checks cover the size, the name, the type and a few coarse
 * colours. The last test leaves the export out and sets the two ways of filtering, by the canvas
 * and by arithmetic on pixels, against each other.
 */
import { expect, test } from 'vitest';
import { exportEditedImage } from './exportEditedImage';
import { defaultMediaEdits, type EditFilter, type MediaEdits } from './mediaEdits';
import { applyPixelFilters, renderEditedFrame } from './renderEditedFrame';

const { signal } = new AbortController();
const changed = (edits: Partial<MediaEdits>): MediaEdits => ({ ...defaultMediaEdits(), ...edits });

function contextOf(width: number, height: number): OffscreenCanvasRenderingContext2D {
  const context = new OffscreenCanvas(width, height).getContext('2d');
  if (context === null) throw new Error('This browser draws nothing.');
  return context;
}

/** Red on the left, nothing on the right. */
async function halfRed(width: number, height: number): Promise<File> {
  const context = contextOf(width, height);
  context.fillStyle = '#ff0000';
  context.fillRect(0, 0, width / 2, height);
  return new File([await context.canvas.convertToBlob()], 'a.b.png', { type: 'image/png' });
}

/**
 * Places are fractions of the picture, so they hold whatever size comes out. Cutting every channel
 * to f or 0 at the middle hides the small errors of JPEG: 250, 3, 8 reads as f00.
 */
async function colorsOf(photo: Blob, places: [number, number][]): Promise<string[]> {
  const picture = await createImageBitmap(photo);
  const context = contextOf(picture.width, picture.height);
  context.drawImage(picture, 0, 0);
  return places.map(([x, y]) => {
    const at = [Math.floor(x * picture.width), Math.floor(y * picture.height)] as const;
    const [r = 0, g = 0, b = 0] = context.getImageData(...at, 1, 1).data;
    return [r, g, b].map((part) => (part > 127 ? 'f' : '0')).join('');
  });
}

// The longest side is brought down to 2560 or 1280 and the other follows: 4000 × 2560 / 6000 =
// 1706.7, hence 1707. A chosen size of 3000 by 2000 stays as it is, since its limit is 4096.
test.each([
  ['hd', {}, [2560, 1707]],
  ['sd', {}, [1280, 853]],
  ['hd', { resize: { width: 3000, height: 2000 } }, [3000, 2000]],
] as const)('a photo of 6000 by 4000 in %s with %o', async (quality, edits, expected) => {
  const info = { width: 6000, height: 4000, duration: 0 };
  const all = changed({ flipX: true, ...edits });
  const sent = await exportEditedImage(await halfRed(6000, 4000), info, all, quality, signal);
  const { width, height } = await createImageBitmap(sent);
  expect([width, height, sent.name, sent.type]).toEqual([
    ...expected,
    'a.b-edited.jpg',
    'image/jpeg',
  ]);
});

// The crop keeps x from 100 to 300 of 400, red up to 200 and empty after it. Turned clockwise, its
// left half becomes the upper half, so the lower half shows the white ground. The single point
// becomes a dot with a radius of 20 of the 200 pixels.
test('turned, cropped and painted over, with white where it was transparent', async () => {
  const info = { width: 400, height: 200, duration: 0 };
  const edits = changed({
    crop: { x: 0.25, y: 0, w: 0.5, h: 1 },
    rotation: 90,
    strokes: [{ points: [{ x: 0.2, y: 0.2 }], color: '#0000ff', width: 0.2 }],
  });
  const sent = await exportEditedImage(await halfRed(400, 200), info, edits, 'hd', signal);
  const places: [number, number][] = [
    [0.2, 0.2],
    [0.7, 0.2],
    [0.7, 0.8],
  ];
  expect(await colorsOf(sent, places)).toEqual(['00f', 'f00', 'fff']);
});

test('a drawing in SVG is sent as the page shows it; what is no picture is refused', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><path fill="red" d="M0 0h40v20H0z"/></svg>';
  const info = { width: 40, height: 20, duration: 0 };
  const edits = changed({ flipY: true });
  const drawing = new File([svg], 'a.svg', { type: 'image/svg+xml' });
  const sent = await exportEditedImage(drawing, info, edits, 'hd', signal);
  expect(await colorsOf(sent, [[0.5, 0.5]])).toEqual(['f00']);
  // Neither the worker nor the page can decode this, so it goes through both attempts before it is
  // refused.
  const broken = new File(['no picture'], 'a.heic', { type: 'image/heic' });
  await expect(exportEditedImage(broken, info, edits, 'hd', signal)).rejects.toMatchObject({
    code: 'UNREADABLE',
  });
});

test.each<EditFilter>(['none', 'mono', 'warm', 'cool', 'vivid', 'vintage'])(
  'without filters of the canvas, “%s” comes out as with them',
  async (filter) => {
    const light = { brightness: 1.1, contrast: 0.9, saturation: 1.2, filter };
    const [filtered, calculated] = [contextOf(3, 1), contextOf(3, 1)];
    for (const [x, color] of ['#9c6b52', '#46708f', '#7f7f7f'].entries()) {
      calculated.fillStyle = color;
      calculated.fillRect(x, 0, 1, 1);
    }
    // The bitmap is a copy of the three pixels and must be taken before applyPixelFilters
    // overwrites that canvas; otherwise the colours would be filtered twice.
    const source = await createImageBitmap(calculated.canvas);
    renderEditedFrame(filtered, source, { width: 3, height: 1, duration: 0 }, changed(light));
    applyPixelFilters(calculated, light);
    const [expected, actual] = [filtered, calculated].map(
      (context) => context.getImageData(0, 0, 3, 1).data,
    );
    // The browser rounds after each filter.
    for (const [at, value] of expected?.entries() ?? []) {
      expect(Math.abs(value - (actual?.[at] ?? 0))).toBeLessThanOrEqual(3);
    }
  },
);
