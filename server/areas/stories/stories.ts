/*
 * Serves picture stories that last 24 hours: publishing, feed, views, viewers, deletion and the
 * picture itself. Requests for a single story or its picture pass through mayView, which joins the
 * story's age with the audience of its author. An expired row stays in the table until somebody
 * next publishes, so the reading paths check the age themselves. Publishing, viewing and deleting
 * also write to the journal of the people concerned.
 */
import type { Story, StoryGroup, StoryViewEntry } from '../../../src/contract/stories.ts';
import { deleteFile, keepFile, readPicture, sendFile } from '../../files.ts';
import { type Api, answer, type Call, idParam, Refusal, requireUserId } from '../../http.ts';
import { addToJournal } from '../../journal.ts';
import { contactsOf } from '../../rows/contacts.ts';
import { findDialog, membershipsOf, peerIdOf } from '../../rows/conversations.ts';
import { messagesOf } from '../../rows/messages.ts';
import { avatarOf, displayNameOf, personOf } from '../../rows/people.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';

const LIFETIME = 24 * 3_600_000;
const LONGEST_PHOTO = 24 * 1024 * 1024;
const LONGEST_CAPTION = 200;

interface StoryRow {
  id: number;
  userId: number;
  mediaUrl: string;
  caption: string;
  createdAt: string;
  views: { userId: number; viewedAt: string }[];
}

const storiesTable = defineTable<StoryRow>('stories');
const byUser: Index<StoryRow> = (story) => story.userId;
const byMedia: Index<StoryRow> = (story) => story.mediaUrl;

/**
 * The end is inclusive: published at noon, a story is over at noon the next day, not a moment
 * later.
 */
const isOver = (world: World, { createdAt }: StoryRow) =>
  Date.parse(createdAt) + LIFETIME <= world.now();

/** Oldest first. */
function storiesOf(world: World, userId: number): StoryRow[] {
  return world
    .table(storiesTable)
    .where(byUser, userId)
    .filter((story) => !isOver(world, story));
}

/** The contacts of the author, and to whom the author has written: anybody can open an empty conversation. */
function audienceOf(world: World, authorId: number): Set<number> {
  // Starts from the conversations of the author, keeps the direct ones that hold at least one
  // message sent by the author, and takes the other person of each. Groups drop out here, so
  // sharing one gives no access; a conversation without a peer yields undefined and is dropped
  // too.
  const partners = membershipsOf(world, authorId)
    .filter(({ dialogId }) => findDialog(world, dialogId)?.type === 'direct')
    .filter(({ dialogId }) =>
      messagesOf(world, dialogId).some(({ senderId }) => senderId === authorId),
    )
    .map(({ dialogId }) => peerIdOf(world, dialogId, authorId))
    .filter((userId) => userId !== undefined);
  // These are the people the author has saved, not those who have saved the author, so nobody gets
  // in by adding the author as a contact.
  const contacts = contactsOf(world, authorId).map(({ userId }) => userId);
  return new Set([...contacts, ...partners]);
}

/**
 * Also a type guard: once it has returned true, callers may use the story without testing for
 * undefined. Authors pass by their own id, as the audience need not contain them.
 */
function mayView(world: World, story: StoryRow | undefined, viewerId: number): story is StoryRow {
  if (story === undefined || isOver(world, story)) return false;
  return story.userId === viewerId || audienceOf(world, story.userId).has(viewerId);
}

function requireStory(call: Call, wantsAuthor: boolean) {
  const world = call.get('world');
  const userId = requireUserId(call);
  const story = world.table(storiesTable).get(idParam(call, 'id'));
  // An unknown id, an expired story and a viewer outside the audience get the same 404, so the
  // answer does not tell which it was. The 403 below is reached only by people who may view the
  // story anyway.
  if (!mayView(world, story, userId)) throw new Refusal(404, 'This story is no longer available.');
  if (wantsAuthor && story.userId !== userId) throw new Refusal(403, 'This is not your story.');
  return { world, userId, story };
}

function storyFor(story: StoryRow, viewerId: number): Story {
  // Authors count as having viewed their own story. That keeps it from being marked unseen and
  // keeps the view route from recording them, and the viewCount goes to them alone.
  const isOwn = story.userId === viewerId;
  return {
    id: story.id,
    userId: story.userId,
    mediaUrl: story.mediaUrl,
    ...(story.caption !== '' && { caption: story.caption }),
    createdAt: story.createdAt,
    viewed: isOwn || story.views.some(({ userId }) => userId === viewerId),
    ...(isOwn && { viewCount: story.views.length }),
  };
}

function groupFor(world: World, authorId: number, viewerId: number): StoryGroup {
  const stories = storiesOf(world, authorId).map((story) => storyFor(story, viewerId));
  return {
    userId: authorId,
    username: personOf(world, authorId).username,
    displayName: displayNameOf(world, authorId),
    avatarUrl: avatarOf(world, authorId, viewerId),
    hasUnseen: stories.some((story) => !story.viewed),
    stories,
  };
}

function tellOfStory(
  world: World,
  { id, userId }: StoryRow,
  eventType: 'story.created' | 'story.deleted',
): void {
  // The audience is worked out from contacts and conversations at the time of the call, not from
  // the story's row, so this also works for a story that has just been removed.
  addToJournal(world, [userId, ...audienceOf(world, userId)], {
    eventType,
    entityType: 'story',
    entityId: id,
    payload: {},
  });
}

function removeStory(world: World, story: StoryRow): void {
  world.table(storiesTable).delete(story.id);
  // Not awaited: the row is gone at once, and without it the picture route answers 404 even while
  // the file is still being deleted.
  void deleteFile(world, story.mediaUrl);
}

/** As if all of them had been published within the last hours. */
export function publishStoriesAnew(world: World): void {
  const table = world.table(storiesTable);
  // With an empty table this is -Infinity, which does no harm because the loop below then has
  // nothing to go through.
  const newest = Math.max(...table.all().map(({ createdAt }) => Date.parse(createdAt)));
  // Moves the newest story to one hour ago and the others by the same amount, keeping their
  // distances. If the newest is from 10:00 and it is now 15:00, each moves by four hours and the
  // newest lands on 14:00. A story 23 hours or more older than the newest is still over
  // afterwards.
  const passed = world.now() - newest - 3_600_000;
  for (const story of table.all()) {
    const createdAt = new Date(Date.parse(story.createdAt) + passed).toISOString();
    table.set(story.id, { ...story, createdAt });
  }
}

async function publish(call: Call): Promise<Response> {
  const userId = requireUserId(call);
  const world = call.get('world');
  const { form, picture } = await readPicture(call, 'image', LONGEST_PHOTO);
  const caption = form.get('caption') ?? '';
  // A form field can also hold a file, hence the type check. Both checks come before keepFile, so
  // a refused caption leaves no stored picture behind.
  if (typeof caption !== 'string' || caption.length > LONGEST_CAPTION) {
    throw new Refusal(400, 'The caption can have up to 200 characters.');
  }
  const mediaUrl = await keepFile(world, 'stories', picture);
  const table = world.table(storiesTable);
  // Expired stories of every author are cleared here, rows and pictures alike. Nobody is told,
  // since they had already vanished from what the routes return.
  for (const old of table.filter((story) => isOver(world, story))) removeStory(world, old);
  const id = table.nextId();
  const createdAt = world.isoNow();
  const story = table.set(id, { id, userId, mediaUrl, caption, createdAt, views: [] });
  tellOfStory(world, story, 'story.created');
  return answer(call, { story: storyFor(story, userId) });
}

export function addStoriesArea(api: Api): void {
  api.post('/api/stories', publish);

  api.get('/api/stories/feed', (call) => {
    const viewerId = requireUserId(call);
    const world = call.get('world');
    const authorIds = new Set(
      world
        .table(storiesTable)
        .all()
        .map(({ userId }) => userId),
    );
    // Own stories have a route of their own and stay out of the feed.
    authorIds.delete(viewerId);
    // An author whose stories have all expired may still have rows, so the group is built first
    // and dropped if it comes out empty. The sort is stable: groups with equal hasUnseen keep
    // their order.
    const groups = [...authorIds]
      .filter((authorId) => audienceOf(world, authorId).has(viewerId))
      .map((authorId) => groupFor(world, authorId, viewerId))
      .filter(({ stories }) => stories.length > 0)
      // What is new to the viewer comes first.
      .sort((a, b) => Number(b.hasUnseen) - Number(a.hasUnseen));
    return answer(call, { groups });
  });

  api.get('/api/stories/me', (call) => {
    const userId = requireUserId(call);
    const own = storiesOf(call.get('world'), userId);
    return answer(call, { stories: own.map((story) => storyFor(story, userId)) });
  });

  api.post('/api/stories/:id/view', (call) => {
    const { world, userId, story } = requireStory(call, false);
    // Viewing again changes nothing: no second entry, no new viewedAt and no journal event. The
    // length of views therefore equals the number of different viewers.
    if (!storyFor(story, userId).viewed) {
      const views = [...story.views, { userId, viewedAt: world.isoNow() }];
      world.table(storiesTable).set(story.id, { ...story, views });
      addToJournal(world, [userId, story.userId], {
        eventType: 'story.viewed',
        entityType: 'story_view',
        entityId: story.id,
        payload: {},
      });
    }
    return answer(call, {});
  });

  api.get('/api/stories/:id/viewers', (call) => {
    const { world, userId: ownerId, story } = requireStory(call, true);
    const viewers: StoryViewEntry[] = story.views.map(({ userId, viewedAt }) => ({
      id: userId,
      username: personOf(world, userId).username,
      displayName: displayNameOf(world, userId),
      avatarUrl: avatarOf(world, userId, ownerId),
      viewedAt,
    }));
    return answer(call, { viewers });
  });

  api.delete('/api/stories/:id', (call) => {
    const { world, story } = requireStory(call, true);
    // The story in hand outlives its row, which is why the event can still be written after the
    // removal.
    removeStory(world, story);
    tellOfStory(world, story, 'story.deleted');
    return answer(call, {});
  });

  api.get('/uploads/stories/:id', (call) => {
    const world = call.get('world');
    // The picture is found by its full request path, which has to equal the stored mediaUrl. No
    // match leaves story undefined, and mayView turns that into the 404.
    const [story] = world.table(storiesTable).where(byMedia, call.req.path);
    if (!mayView(world, story, requireUserId(call))) throw new Refusal(404, 'Not found.');
    return sendFile(call, true);
  });
}

whenAccountDeleted((world, userId) => {
  const table = world.table(storiesTable);
  // Own stories go first, together with their pictures. What the second loop finds are stories of
  // others, from which the views of the deleted account are taken, lowering their viewCount.
  for (const story of table.where(byUser, userId)) removeStory(world, story);
  for (const story of table.filter(({ views }) => views.some((view) => view.userId === userId))) {
    const views = story.views.filter((view) => view.userId !== userId);
    table.set(story.id, { ...story, views });
  }
});
