/*
 * Checks the arithmetic of crops, turns, flips and sizes with numbers alone, without any canvas.
 * Crops are dragged by their handles and converted between source and display, and edits are
 * reframed step by step to see that paint and chosen sizes follow.
 */
import { expect, test } from 'vitest';
import {
  type CropHandle,
  centeredCropForAspect,
  cropFromDisplay,
  cropToDisplay,
  resizeCropRect,
} from './cropGeometry';
import {
  type CropRect,
  defaultMediaEdits,
  type MediaEdits,
  mediaOutputSize,
  type Rotation,
} from './mediaEdits';
import { reframe, resizeTo } from './reframe';

const rect = (x: number, y: number, w: number, h: number): CropRect => ({ x, y, w, h });
const info = { width: 4000, height: 3000, duration: 0 };
/**
 * Evens out floating point errors at six decimals, at every depth of the value.
 */
const rounded = (value: unknown) =>
  JSON.parse(JSON.stringify(value), (_, part) =>
    typeof part === 'number' ? Math.round(part * 1e6) / 1e6 : part,
  );

// The crop starts from 0.2 to 0.7 both ways. A move stops at the border with its size kept, and no
// side shrinks below 0.05. With a ratio, dragging one side grows the other about its middle: 'e'
// reaches a width of 0.8, so the height of 0.8 spreads around 0.45 and begins at 0.05.
test.each<[CropHandle, number, number, number | null, CropRect]>([
  ['move', 0.9, -0.9, null, rect(0.5, 0, 0.5, 0.5)],
  ['se', -0.9, -0.9, null, rect(0.2, 0.2, 0.05, 0.05)],
  ['nw', -0.9, 0.1, null, rect(0, 0.3, 0.7, 0.4)],
  ['e', 0.9, 0, 1, rect(0.2, 0.05, 0.8, 0.8)],
  ['n', 0, 0.1, 2, rect(0.05, 0.3, 0.8, 0.4)],
  ['sw', -0.1, 0.5, 1, rect(0.1, 0.2, 0.6, 0.6)],
])('the handle %s dragged by %d, %d at the ratio %o', (handle, dx, dy, ratio, expected) => {
  const result = resizeCropRect(rect(0.2, 0.2, 0.5, 0.5), handle, dx, dy, ratio);
  if (ratio) expect(result.w / result.h).toBeCloseTo(ratio);
  expect([result.x + result.w, result.y + result.h].every((end) => end <= 1 + 1e-9)).toBe(true);
  expect(rounded(result)).toEqual(rounded(expected));
});

test('a crop selects the same part of the picture, however the picture is turned', () => {
  // A square in 4000 by 3000 is 3000 wide, which is 0.75 of the width with 0.125 left on either
  // side. After a quarter turn the same margins lie above and below.
  const square = centeredCropForAspect(info, 1);
  expect(square).toEqual(rect(0.125, 0, 0.75, 1));
  expect(cropToDisplay(square, 90, false, false)).toEqual(rect(0, 0.125, 1, 0.75));
  const odd = rect(0.1, 0.2, 0.3, 0.6);
  for (const rotation of [0, 90, 180, 270] as Rotation[]) {
    for (const [flipX, flipY] of [
      [false, true],
      [true, false],
    ] as const) {
      const shown = cropToDisplay(odd, rotation, flipX, flipY);
      expect(rounded(cropFromDisplay(shown, rotation, flipX, flipY))).toEqual(odd);
    }
  }
});

test('drawings and texts stay on what they were put on, through every turn and back', () => {
  const drawn: MediaEdits = {
    ...defaultMediaEdits(),
    strokes: [{ points: [{ x: 0.5, y: 0.25 }], color: '#ffffff', width: 0.02 }],
    texts: [{ value: 'a', x: 0.5, y: 0.5, size: 0.1, color: '#ffffff' }],
  };
  // The point at 0.5, 0.25 lies on the left edge of the new crop, halfway down. The shorter side
  // falls from 3000 to 1500, so the stroke doubles its fraction to keep its breadth on the
  // picture.
  const cropped = reframe(drawn, { crop: rect(0.5, 0, 0.5, 0.5) }, info);
  expect(cropped.strokes[0]).toMatchObject({ points: [{ x: 0, y: 0.5 }], width: 0.04 });
  const turned = reframe(cropped, { rotation: 90 }, info);
  expect(turned.strokes[0]?.points).toEqual([{ x: 0.5, y: 0 }]);
  const flipped = reframe(turned, { flipX: true, flipY: true }, info);
  expect(flipped.strokes[0]?.points).toEqual([{ x: 0.5, y: 1 }]);
  const { crop, rotation, flipX, flipY } = drawn;
  expect(rounded(reframe(flipped, { crop, rotation, flipX, flipY }, info))).toEqual(drawn);
});

test('a photo with a chosen size keeps its shape when something else of it is kept', () => {
  const resized = resizeTo(info, defaultMediaEdits(), 'height', 1500);
  expect(mediaOutputSize(info, resized)).toEqual({ width: 2000, height: 1500 });
  const turned = reframe(resized, { rotation: 90 }, info);
  expect(mediaOutputSize(info, turned)).toEqual({ width: 1500, height: 2000 });
  const halved = reframe(turned, { crop: rect(0, 0, 0.5, 1) }, info);
  expect(mediaOutputSize(info, halved)).toEqual({ width: 1500, height: 1000 });
  // The width is first held to 4096, but the height would then be 5461. The longer side decides,
  // and 4096 / 4000 gives 3072 by 4096.
  expect(mediaOutputSize(info, resizeTo(info, turned, 'width', 9999))).toEqual({
    width: 3072,
    height: 4096,
  });
});
