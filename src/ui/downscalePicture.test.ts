/*
 * Checks that a photo which cannot be drawn is refused with the advice to choose a JPEG, instead
 * of being handed back.
 */
import { expect, test } from 'vitest';
import { downscalePicture } from './downscalePicture';

test('a HEIC that this browser cannot read becomes nobody’s face', async () => {
  const { default: address } = await import('@/testing/photoFromBerlin.heic?url');
  const photo = new File([await (await fetch(address)).blob()], 'me.heic', { type: 'image/heic' });
  await expect(downscalePicture(photo, { maxW: 640 })).rejects.toThrow('Choose a JPEG');
});
