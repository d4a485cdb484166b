/*
 * Checks that the poster can be seen while the moving picture has not loaded.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ImageArt } from './ImageArt';

test('the still stands in while the moving picture is on its way', async () => {
  const { container } = await render(
    <ImageArt
      url="/expressions/none.gif"
      poster="/icon-192.png"
      animated
      active
      replay={0}
      label="Cat"
      onError={() => undefined}
    />,
  );
  // The still is a background of the wrapping span, so it is found by its inline style.
  const still = container.querySelector<HTMLElement>('[style*="icon-192"]');
  expect(still?.checkVisibility({ visibilityProperty: true })).toBe(true);
});
