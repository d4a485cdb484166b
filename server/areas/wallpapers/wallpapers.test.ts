/*
 * Checks, through the app's client, who sees which wallpaper and photo, and that stored categories
 * come back with their author. What a request may do depends on the account acting at that moment,
 * which registering or controlServer changes, so the order of the steps matters. Sockets confirm
 * that the other member hears of a change.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPut, apiUpload } from '@/api/client';
import type { CategoriesRecord } from '@/contract/ai';
import {
  connectTestSocket,
  createTestDialog,
  createTestGroup,
  nextEvent,
} from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

beforeEach(enterFreshWorld);

/**
 * The answer for somebody without a wallpaper, compared whole so that no extra field slips in.
 */
const none = { preset: null, imageUrl: null, settings: null };

test('a wallpaper is for oneself or for both, and a photo only for those who got it', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  const path = `/api/wallpaper/dialog/${dialogId}`;
  // Leaves that account acting afterwards, so the requests that follow a call are made as the same
  // person.
  const seenBy = async (userId: number) => {
    await controlServer({ actAs: userId });
    return apiGet(path);
  };
  // Besides checking the empty start, this makes Ali the one who uploads and chooses the photo
  // below.
  expect(await seenBy(ali.id)).toEqual(none);
  const form = new FormData();
  form.append('image', new File(['photo'], 'me.png', { type: 'image/png' }));
  const { imageUrl } = (await apiUpload<{ imageUrl: string }>('/api/wallpaper/upload', form)) ?? {};
  await apiPut(path, { preset: null, imageUrl, applyToBothSides: false });
  expect(await seenBy(bea.id)).toEqual(none);
  // Bea acts now. She neither uploaded the photo nor has it as a wallpaper, so even the right
  // address gives her a 404.
  expect((await fetch(imageUrl ?? '')).status).toBe(404);
  // Still as Bea: neither another person's photo nor an address outside the server can be chosen,
  // even for both sides.
  for (const foreign of [imageUrl, 'https://example.org/spy.png']) {
    const change = apiPut(path, { imageUrl: foreign, applyToBothSides: true });
    await expect(change).rejects.toMatchObject({ status: 400 });
  }

  const beas = await connectTestSocket(bea.id);
  const news = nextEvent(beas, 'wallpaper_updated');
  await controlServer({ actAs: ali.id });
  const settings = { blur: 4, dim: 0.5, brightness: 100 };
  // The photo, which was not sent again, stays with the one who chose it.
  await apiPut(path, { settings, applyToBothSides: true });
  expect(await news).toEqual({ dialogId });
  beas.disconnect();
  // Bea had no row, so the settings were laid over an empty wallpaper; Ali's were laid over the
  // one with his photo.
  expect(await seenBy(bea.id)).toEqual({ ...none, settings });
  expect(await seenBy(ali.id)).toEqual({ preset: null, imageUrl, settings });
  // Ali acts since the last seenBy, and deleting removes just his own wallpaper.
  await apiDelete(path);
  expect(await seenBy(ali.id)).toEqual(none);
});

// The member registers last and therefore acts first. Asking for both sides is not refused: it
// quietly falls back to the member alone, so the owner still has none.
test('a member of a group changes only the own wallpaper', async () => {
  const [owner, member] = [await registerTestAccount(), await registerTestAccount()];
  const path = `/api/wallpaper/dialog/${await createTestGroup([owner.id, member.id])}`;
  await apiPut(path, { preset: 'dusk', applyToBothSides: true });
  expect(await apiGet(path)).toMatchObject({ preset: 'dusk' });
  await controlServer({ actAs: owner.id });
  expect(await apiGet(path)).toEqual(none);
});

test('categories come back as they were stored, with whose they are', async () => {
  const ali = await registerTestAccount({ displayName: 'Ali' });
  const bea = await registerTestAccount();
  const dialogId = await createTestDialog(ali.id, bea.id);
  const path = `/api/ai/categories/${dialogId}`;
  // Gives null where nothing is stored; a missing answer would be undefined and fail toBeNull.
  const stored = async () =>
    (await apiGet<{ categories: CategoriesRecord | null }>(path))?.categories;
  expect(await stored()).toBeNull();
  await controlServer({ actAs: ali.id });
  const beas = await connectTestSocket(bea.id);
  const news = nextEvent(beas, 'dialog_categories_updated');
  // Sent as separate fields beside the payload, but expected back together under `envelope`.
  const envelope = {
    iv: 'aXY=',
    hmac: 'bWFj',
    senderPublicKey: 'a',
    peerPublicKey: 'b',
    pqEnvelope: null,
  };
  await apiPut(path, { payload: 'c2VhbGVk', ...envelope, coveredTo: 12, messageCount: 9 });
  expect(await news).toEqual({ dialogId });
  beas.disconnect();
  await controlServer({ actAs: bea.id });
  // Bea reads what Ali stored, so there is one record for the dialog and not one for each member.
  expect(await stored()).toMatchObject({
    ...{ generatedBy: ali.id, generatedByDisplayName: 'Ali', encrypted: true, envelope },
    ...{ payload: 'c2VhbGVk', coveredTo: 12, messageCount: 9 },
  });
  // A payload alone replaces the whole record: the old envelope does not linger, and Bea becomes
  // its author.
  await apiPut(path, { payload: '{}' });
  expect(await stored()).toMatchObject({ encrypted: false, envelope: null, generatedBy: bea.id });
  await apiDelete(path);
  expect(await stored()).toBeNull();
});
