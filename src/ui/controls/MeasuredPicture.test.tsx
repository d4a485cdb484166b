/*
 * Checks in a real browser how pictures are judged by their pixel count, both inside `Avatar` and
 * on their own, and that a changed address is judged again.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { hugePicture } from '@/testing/hugePicture';
import { Avatar } from './Avatar';
import { MeasuredPicture } from './MeasuredPicture';

test('a face that is too large to be drawn gives way to initials; elsewhere it may be shown', async () => {
  // One address serves two limits: `Avatar` passes the stricter one for faces, while
  // `MeasuredPicture` alone uses its default.
  const address = URL.createObjectURL(await hugePicture(2100));
  await render(
    <>
      <Avatar name="Ada" src={address} />
      <Avatar name="Bea" src="/icon-192.png" />
      <MeasuredPicture src={address} alt="Night" />
    </>,
  );
  await expect.element(page.getByAltText('Bea')).toBeVisible();
  await expect.element(page.getByAltText('Night')).toBeVisible();
  await expect.element(page.getByAltText('Ada')).not.toBeInTheDocument();
  // The initials are in an attribute and not in text, so a text query would not find them.
  expect(document.querySelector('[data-initials="AD"]')).not.toBeNull();
});

test('the picture that follows is measured anew', async () => {
  const screen = await render(<MeasuredPicture src="/icon-192.png" alt="Sun" />);
  await expect.element(page.getByAltText('Sun')).toBeVisible();
  const address = URL.createObjectURL(await hugePicture(8300));
  const failed = new Promise<void>((resolve) => {
    screen.rerender(<MeasuredPicture src={address} alt="Sun" onError={resolve} />);
  });
  // A picture is hidden before it is measured as well, so the check below means something only
  // after the rejection.
  await failed;
  await expect.element(page.getByAltText('Sun')).not.toBeVisible();
});
