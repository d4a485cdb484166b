/*
 * Tests the appearance dialog and the saving behind it against a test server, counting requests in
 * the shared log to see how often something was really sent. The first test follows a slider
 * through a refetch and a delayed save, the second shows the dialog to a member with fewer rights,
 * and the third ends the session while a choice is still queued. Each test creates its own
 * conversation, and those that switch or end the session return to ada afterwards.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { endSession } from '@/session/session';
import { createTestDialog, createTestGroup } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { holdRequests, requestLog } from '@/testing/network';
import { actAs, type Person } from '@/testing/people';
import { ChatAppearanceModal } from './ChatAppearanceModal';
import { choosePreset } from './dialogWallpaper';
import { getDialogWallpaper, putDialogWallpaper, uploadWallpaperFile } from './wallpaperApi';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [ada, bea] = await meetPeople();
});
afterAll(part);

const show = (dialogId: number, isForOneself = false) =>
  render(
    <QueryClientProvider client={queryClient}>
      <ChatAppearanceModal
        open
        dialogId={dialogId}
        currentAccent={null}
        isForOneself={isForOneself}
        onClose={() => undefined}
      />
    </QueryClientProvider>,
  );

test('a slider stays where the finger has it, saves once, and gives nobody a photo that was not theirs', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const photo = new File(['photo'], 'me.png', { type: 'image/png' });
  const imageUrl = await uploadWallpaperFile(photo);
  // The photo is set for ada's side alone. The slider later saves for both sides, which is where
  // it could leak across.
  await putDialogWallpaper(dialogId, { imageUrl, applyToBothSides: false });
  await show(dialogId);
  const blur = page.getByRole('slider', { name: 'Blur' });
  await expect.element(blur).toHaveValue('0');
  const path = `/api/wallpaper/dialog/${dialogId}`;
  const saves = () => requestLog.filter((line) => line === `PUT ${path}`).length;
  // Setting the photo was a save as well, so the test counts from here.
  const before = saves();

  // At once: between three keys, a busy machine rests for as long as a finger that has stopped.
  const slider = blur.element() as HTMLInputElement;
  for (let step = 0; step < 3; step += 1) {
    // stepUp changes the value without firing an event, so the input event has to be sent by hand.
    slider.stepUp();
    slider.dispatchEvent(new Event('input', { bubbles: true }));
  }
  // News of an earlier save: the server does not know yet where the slider is.
  await queryClient.refetchQueries({ queryKey: queryKeys.wallpaper(dialogId) });
  await expect.element(blur).toHaveValue('3');
  await expect.poll(saves).toBe(before + 1);
  await expect
    .poll(() => queryClient.getQueryData(queryKeys.wallpaper(dialogId)))
    .toMatchObject({ imageUrl, settings: { blur: 3 } });
  await expect.element(blur).toHaveValue('3');
  // Counted again after the saved value has reached the cache: three steps end in one request, not
  // in one each.
  expect(saves()).toBe(before + 1);

  await actAs(bea);
  // Bea receives the blur of 3 but no image: settings are shared, the photo is not.
  expect(await getDialogWallpaper(dialogId)).toMatchObject({
    imageUrl: null,
    settings: { blur: 3 },
  });
  await actAs(ada);
});

test('a member who may not change how a group looks is not promised a wallpaper for everyone', async () => {
  const dialogId = await createTestGroup([bea.userId, ada.userId]);
  await show(dialogId, true);
  await page.getByRole('button', { name: 'Aurora' }).click();
  // Waiting for the saved preset means that the checks below look at the dialog after the choice,
  // not only before it.
  await expect.poll(() => getDialogWallpaper(dialogId)).toMatchObject({ preset: 'aurora' });
  expect(page.getByText(/everyone/).elements()).toEqual([]);
  expect(page.getByRole('tab', { name: 'Chat color' }).elements()).toEqual([]);
});

test('a wallpaper that waits its turn until its person has left is not set any more', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const path = `/api/wallpaper/dialog/${dialogId}`;
  const saves = () => requestLog.filter((line) => line === `PUT ${path}`).length;
  requestLog.length = 0;
  const release = holdRequests(path);
  // Both choices concern the same conversation, so 'mist' has to wait while the request for
  // 'aurora' is held.
  const chosen = ['aurora', 'mist'].map((preset) => choosePreset(dialogId, preset, true));
  // The session may end only once the first request is out; otherwise neither choice might be sent
  // and the count would prove nothing.
  await expect.poll(saves).toBe(1);
  endSession();
  release();
  // Either choice may be rejected once the session is over; here it matters only that both have
  // finished.
  await Promise.allSettled(chosen);
  expect(saves()).toBe(1);
  await actAs(ada);
});
