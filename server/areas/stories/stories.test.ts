/*
 * Plays one story scenario through the client helpers, switching between four accounts to check
 * who sees a story, who may open its picture and who may read its viewers. Ali is the author: Cem
 * is a contact of Ali, Bea has a direct conversation with Ali, and Dan shares no more than a
 * group. The steps build on each other, since later expectations rest on the stories, messages and
 * views left by earlier ones.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPost, apiUpload } from '@/api/client';
import type { Story, StoryGroup } from '@/contract/stories';
import { addTestMessages, createTestDialog, createTestGroup } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

/**
 * Holds for the requests that follow until the next switch, so it has to be awaited before
 * anything is asked in the new name.
 */
const actAs = ({ id }: { id: number }) => controlServer({ actAs: id });

async function publish(caption?: string): Promise<Story> {
  const form = new FormData();
  form.append('image', new File([new Uint8Array([1, 2, 3])], 'sea.png', { type: 'image/png' }));
  // An undefined caption leaves the field out of the form, which is how the second story gets
  // none.
  if (caption !== undefined) form.append('caption', caption);
  return (await apiUpload<{ story: Story }>('/api/stories', form))?.story as Story;
}

const feed = async () => (await apiGet<{ groups: StoryGroup[] }>('/api/stories/feed')).groups;

beforeEach(enterFreshWorld);

test('a story is for contacts of its author and people to whom the author has written, for a day', async () => {
  // Ali is registered last, and the requests up to the first actAs count as Ali's.
  const [bea, cem, dan, ali] = [
    await registerTestAccount({ displayName: 'Bea' }),
    await registerTestAccount(),
    await registerTestAccount(),
    await registerTestAccount(),
  ];
  const withBea = await createTestDialog(ali.id, bea.id);
  await createTestGroup([ali.id, bea.id, cem.id, dan.id]);
  await apiPost('/api/chat/contacts', { userId: cem.id, alias: 'Cem' });
  const first = await publish('The sea');
  const second = await publish();
  // Authors do not meet their own stories in the feed, even with two fresh ones.
  expect(await feed()).toEqual([]);

  await actAs(dan);
  // Whom Dan has saved is nothing that Ali agreed to.
  await apiPost('/api/chat/contacts', { userId: ali.id, alias: 'Ali' });
  expect(await feed()).toEqual([]);
  expect((await fetch(first.mediaUrl)).status).toBe(404);
  await expect(apiPost(`/api/stories/${first.id}/view`)).rejects.toMatchObject({ status: 404 });

  await actAs(cem);
  expect(await feed()).toMatchObject([{ userId: ali.id, hasUnseen: true }]);
  // To open a conversation, and to write there, takes nobody but oneself.
  await actAs(bea);
  await addTestMessages(withBea, bea.id, ['Hello, stranger']);
  expect(await feed()).toEqual([]);
  await addTestMessages(withBea, ali.id, ['Hello, Bea']);
  // The first story is viewed twice in a row, yet Ali must later find a viewCount of 1.
  for (const { id } of [first, first, second]) await apiPost(`/api/stories/${id}/view`);
  expect(await feed()).toMatchObject([
    { hasUnseen: false, stories: [{ id: first.id, caption: 'The sea' }, { id: second.id }] },
  ]);
  expect(new Uint8Array(await (await fetch(first.mediaUrl)).arrayBuffer())).toHaveLength(3);
  const viewers = `/api/stories/${first.id}/viewers`;
  await expect(apiGet(viewers)).rejects.toMatchObject({ status: 403 });

  await actAs(ali);
  expect(await apiGet(viewers)).toMatchObject({ viewers: [{ id: bea.id, displayName: 'Bea' }] });
  expect(await apiGet('/api/stories/me')).toMatchObject({ stories: [{ viewCount: 1 }, {}] });
  await apiDelete(`/api/stories/${first.id}`);
  // The first story goes by deletion, the second by age: 24 hours on, it is already over.
  await controlServer({ moveClock: 24 * 3_600_000 });
  expect(await apiGet('/api/stories/me')).toEqual({ stories: [] });
  await actAs(bea);
  expect(await feed()).toEqual([]);
  expect((await fetch(second.mediaUrl)).status).toBe(404);
});
