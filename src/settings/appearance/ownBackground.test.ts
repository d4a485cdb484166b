/*
 * Runs keepOwnBackground on real image files and checks the size, the format and the notices, then
 * the two ways it can fail. The notices are gathered in one list for the whole file, which is
 * emptied after each test together with the theme and the mocks.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { useThemeStore } from '@/appearance/themeStore';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { keepOwnBackground } from './ownBackground';

const notices: string[] = [];
setNoticeDisplay(({ title }) => notices.push(title));
afterEach(() => {
  vi.restoreAllMocks();
  // Emptied in place, because the display callback keeps pushing into this same array.
  notices.length = 0;
  useThemeStore.getState().reset();
});

/**
 * Draws a real PNG of the given size, so that decoding and scaling are exercised and not mocked.
 */
async function photo(width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.fillRect(0, 0, width / 2, height);
  return new File([await canvas.convertToBlob()], 'photo.png', { type: 'image/png' });
}

// 4000 wide is scaled by 1600 / 4000 = 0.4, which turns 1000 high into 400. 800 wide is not
// enlarged, and 5000 high stays because height has no limit.
test.each([
  [4000, 1000, 1600, 400],
  [800, 600, 800, 600],
  [1000, 5000, 1000, 5000],
])('a photo of %i × %i is kept as one of %i × %i', async (width, height, ...expected) => {
  await keepOwnBackground(await photo(width, height));
  const { customBg, background } = useThemeStore.getState();
  expect([background, notices]).toEqual(['custom', ['Background updated']]);
  expect(customBg).toMatch(/^data:image\/jpeg;base64,/);
  // The stored data is decoded again, so the size is that of the kept picture itself.
  const kept = new Image();
  kept.src = customBg ?? '';
  await kept.decode();
  expect([kept.naturalWidth, kept.naturalHeight]).toEqual(expected);
});

test('the former background stays when a photo has no room or is none', async () => {
  useThemeStore.getState().setBackground('ocean');
  // Named and typed as a PNG but holding plain text, so it is the decoding that fails.
  await keepOwnBackground(new File(['no picture'], 'photo.png', { type: 'image/png' }));
  // Storage is blocked only now, after 'ocean' was chosen, so just the second photo meets the full
  // storage.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await keepOwnBackground(await photo(100, 100));
  expect(notices).toEqual(['Could not load image', 'This photo could not be saved']);
  expect(useThemeStore.getState()).toMatchObject({ background: 'ocean', customBg: null });
});
