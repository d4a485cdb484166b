/*
 * Checks in a real browser which player a file gets and when its art moves. The shared perf store
 * switches motion off and on, and the source of the picture tells which state is shown. Vector
 * animations are packed in memory, passed on as blob URLs and judged by a pixel of their canvas or
 * by the error callback.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { usePerfStore } from '@/appearance/perfStore';
import { ExpressionMedia } from './ExpressionMedia';
import { expressionMediaFormat } from './expressionMediaFormat';
import { animation, packTgs, shapes, square } from './testAnimations';

// The store outlives a test, so motion left off here would freeze the art in the next one.
afterEach(() => usePerfStore.setState({ motion: true }));

// The ending .TGS wins over image/png and may be in capitals, while .webp decides nothing and
// leaves video/mp4 to count.
test.each([
  ['image/png', 'cat.TGS', 'lottie'],
  ['application/gzip', '', 'lottie'],
  ['video/mp4', 'cat.webp', 'video'],
  ['', 'https://example.com/cat.WebM', 'video'],
  ['image/gif', 'cat.gif', 'image'],
])('%s %s plays as %s', (type, name, format) => {
  expect(expressionMediaFormat(type, name)).toBe(format);
});

test('art stands still while the app has no motion', async () => {
  usePerfStore.setState({ motion: false });
  const art = { url: '/expressions/noto/1f600.webp', poster: '/expressions/noto/1f600.png' };
  await render(<ExpressionMedia {...art} label="Happy" />);
  const image = page.getByAltText('Happy');
  await expect.element(image).toHaveAttribute('src', art.poster);
  usePerfStore.setState({ motion: true });
  await expect.element(image).toHaveAttribute('src', art.url);
});

test('an own GIF shows its first frame while it stands still', async () => {
  await render(<ExpressionMedia url="/expressions/gifs/1f602.gif" label="Laugh" />);
  // There is no poster, so the GIF stays in place until it has loaded and can be drawn to a
  // canvas; only then does the source become a PNG data URL.
  usePerfStore.setState({ motion: false });
  await expect
    .element(page.getByAltText('Laugh'))
    .toHaveAttribute('src', expect.stringMatching(/^data:image\/png/));
});

test('a replay has a clock of its own, or it would go on where other copies are', async () => {
  const art = <ExpressionMedia url="/expressions/noto/1f600.webp" label="Happy" replay={1} />;
  await render(art);
  const image = page.getByAltText('Happy');
  await expect.element(image).toHaveAttribute('src', expect.stringMatching(/^blob:/));
});

test('a vector animation is drawn, and leaves with its player', async () => {
  const url = URL.createObjectURL(await packTgs(animation()));
  const onError = vi.fn();
  const screen = await render(
    <ExpressionMedia
      url={url}
      fileName="a.tgs"
      label="Square"
      className="size-20"
      onError={onError}
    />,
  );
  const box = page.getByRole('img', { name: 'Square' });
  await expect
    .poll(() => {
      // The player arrives some time after the render, so each poll looks for the canvas anew and
      // null means not yet.
      const canvas = box.element().querySelector('canvas');
      if (!canvas || canvas.width === 0) return null;
      const middle = [canvas.width / 2, canvas.height / 2] as const;
      // The square is 60 wide and centred at 50 of 100, so it covers 20 to 80 and the middle pixel
      // is opaque red.
      return [...(canvas.getContext('2d')?.getImageData(...middle, 1, 1).data ?? [])];
    })
    .toEqual([255, 0, 0, 255]);
  // Leaving aborts the loading and destroys the player, which must not count as a failure.
  await screen.unmount();
  expect(onError).not.toHaveBeenCalled();
});

test('a hostile animation is reported and not played', async () => {
  // A hundred million copies are far above the limit of 2000 drawn layers, so the file is refused
  // before a player is made.
  const hostile = animation({ layers: [shapes(square, { ty: 'rp', c: { k: 1e8 } })] });
  const onError = vi.fn();
  const url = URL.createObjectURL(await packTgs(hostile));
  await render(<ExpressionMedia url={url} fileName="a.tgs" label="Hostile" onError={onError} />);
  await expect.poll(() => onError.mock.calls.length).toBe(1);
  expect(document.querySelector('canvas')).toBeNull();
});
