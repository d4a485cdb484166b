/*
 * Holds the stories and their likes, and answers which stories fit a reader's topics, language and
 * sites. The sample subjects are turned into rows at the first access, some of them marked as not
 * yet written. Those stay hidden from findPost and are left to research, which saves them again as
 * written. Readers never get a row itself: postFor takes off the internal fields and adds the like
 * count, the reader's own like and a fitting topic name. Purging removes a story with its likes
 * and announces it to every account through the journal.
 */
import type { ExplorePost } from '../../../src/contract/explore.ts';
import { plain } from '../../assistant/language/text.ts';
import { addToJournal } from '../../journal.ts';
import { usersTable, whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { lifeSubjects } from './samples/lifeStories.ts';
import type { SampleSubject } from './samples/sample.ts';
import { worldSubjects } from './samples/worldStories.ts';

const HOUR = 3_600_000;
/**
 * The first three stories of a subject are in the feed from the start. The later ones wait until
 * research writes them.
 */
const FIRST_STORIES = 3;

/**
 * `liked` and `likes_count` are left out because they depend on the reader and on the like rows.
 * postFor works them out for each answer.
 */
export interface PostRow extends Omit<ExplorePost, 'liked' | 'likes_count'> {
  /** All the names that people may follow it by. */
  interests: string[];
  /** From before anybody here could like it. */
  earlierLikes: number;
  /** False until research writes it. */
  written: boolean;
}

interface LikeRow {
  postId: string;
  userId: number;
}

const postsTable = defineTable<PostRow>('explorePosts');
const likesTable = defineTable<LikeRow>('exploreLikes');
const byPost: Index<LikeRow> = (like) => like.postId;
/**
 * One key for each pair of story and reader, so a second like overwrites the first and cannot
 * count twice.
 */
const likeKey = (postId: string, userId: number) => `${postId}:${userId}`;

/**
 * Makes one post for each story and language, with ids such as "kitchen-1-en". The position of a
 * story decides its id, its age and whether it is already written, so moving stories around
 * changes all three.
 */
function toPosts(subject: SampleSubject, place: number, now: number): PostRow[] {
  const { site, label, publisher, stories } = subject;
  return stories.flatMap((story, number) =>
    (['en', 'fa'] as const).map((language): PostRow => {
      const [title, content] = story[language];
      // Stories lie in slots of three hours. For place 2 and number 1 that is (14 + 2) × 3 = 48
      // hours ago. While there are at most 14 subjects, no two share a slot, and the first stories
      // of all subjects are newer than any second story.
      const writtenAt = now - (number * 14 + place) * 3 * HOUR;
      // The like count is spread by a fixed formula between 0 and 1399, so each world starts
      // alike: place 0 and number 0 give 3 × 2 × 37 = 222, while place 5 and number 3 give 1480,
      // which wraps to 80.
      return {
        id: `${site}-${number + 1}-${language}`,
        title,
        content,
        topic: subject.interests[0] ?? label[language],
        category_label: label[language],
        persona_name: publisher[language],
        tags: [label[language]],
        language,
        image_url: story.picture === undefined ? null : `/uploads/explore/${story.picture}.svg`,
        sources: [
          {
            url: `https://${site}.example.org/stories/${number + 1}`,
            title,
            publisher: publisher[language],
            published_at: new Date(writtenAt - 2 * HOUR).toISOString(),
          },
        ],
        created_at: new Date(writtenAt).toISOString(),
        interests: [...subject.interests, label.en, label.fa],
        earlierLikes: ((place + 3) * (number + 2) * 37) % 1400,
        written: number < FIRST_STORIES,
      };
    }),
  );
}

/**
 * The way to the posts table for all functions here. Reading the table directly could find it
 * empty, because the samples are only put in at the first access.
 */
function postsIn(world: World) {
  const table = world.table(postsTable);
  if (table.size === 0) {
    // The place counts on through both lists, so the life subjects come after the world subjects.
    // Adding a subject in front shifts the times and like counts of those behind it.
    const samples = [...worldSubjects, ...lifeSubjects].flatMap((subject, place) =>
      toPosts(subject, place, world.now()),
    );
    for (const post of samples) table.set(post.id, post);
  }
  return table;
}

export function findPost(world: World, postId: string): PostRow | undefined {
  const post = postsIn(world).get(postId);
  // A story still to be written is treated as absent, so it cannot be liked or listened to before
  // research has written it.
  return post?.written === true ? post : undefined;
}

export function savePost(world: World, post: PostRow): PostRow {
  // Goes through postsIn so that the samples are there first. A post put straight into an empty
  // table would make it look filled, and the samples would never be added.
  return postsIn(world).set(post.id, post);
}

interface PostQuery {
  /** None: all. */
  topics: readonly string[];
  language: string;
  /** Hosts; none: all. */
  sites: readonly string[];
}

/** Letters and joiners that keyboards write differently make no other interest. */
export const isTopicOf = (post: PostRow, topic: string) =>
  post.interests.some((interest) => plain(interest) === plain(topic));

/**
 * The dots in front make the match end at a label: "kitchen.example.org" is from "example.org",
 * but "notexample.org" is not. One matching source is enough.
 */
const isFrom = (post: PostRow, site: string) =>
  post.sources.some(({ url }) => `.${new URL(url).hostname}`.endsWith(`.${site}`));

/** Newest first, with what research has still to write. */
export function postsFor(world: World, { topics, language, sites }: PostQuery): PostRow[] {
  // The language must be the same in any case; the topics narrow the list only if there are some.
  const posts = postsIn(world).filter(
    (post) =>
      post.language === language &&
      (topics.length === 0 || topics.some((topic) => isTopicOf(post, topic))),
  );
  // Without sites nothing matches here, and the full list is used. The same happens when no story
  // comes from the wished sites: the reader gets others instead of an empty feed, and comesFrom
  // can tell the difference.
  const wished = posts.filter((post) => sites.some((site) => isFrom(post, site)));
  // The times are ISO strings of one format, so comparing them as text orders them by time. The id
  // settles ties, which keeps the order fixed from one page request to the next.
  return (wished.length > 0 ? wished : posts).sort(
    (a, b) => b.created_at.localeCompare(a.created_at) || a.id.localeCompare(b.id),
  );
}

/** False: what is shown comes from other sites than the reader wished. */
export function comesFrom(posts: readonly PostRow[], sites: readonly string[]): boolean {
  return sites.length === 0 || posts.some((post) => sites.some((site) => isFrom(post, site)));
}

export function likesOf(world: World, post: PostRow): number {
  // The likes from before are a fixed number and the rest are counted from the rows, so nothing
  // has to be kept in step when a like comes or goes.
  return post.earlierLikes + world.table(likesTable).where(byPost, post.id).length;
}

export function setLiked(world: World, postId: string, userId: number, liked: boolean): void {
  const likes = world.table(likesTable);
  if (liked) likes.set(likeKey(postId, userId), { postId, userId });
  else likes.delete(likeKey(postId, userId));
}

/** Under the name by which the reader follows its subject. */
export function postFor(
  world: World,
  post: PostRow,
  userId: number,
  topics: readonly string[] = [],
): ExplorePost {
  // Taken off by name, so a new internal field in PostRow must be added here or it will reach the
  // client.
  const { interests: _, earlierLikes: __, written: ___, ...shown } = post;
  // The first asked topic that fits wins, even if the story fits several. Without a match, or
  // without topics, the story keeps its own.
  return {
    ...shown,
    topic: topics.find((topic) => isTopicOf(post, topic)) ?? post.topic,
    likes_count: likesOf(world, post),
    liked: world.table(likesTable).has(likeKey(post.id, userId)),
  };
}

/** Nobody may go on reading what was taken back, also not from a cache. */
export function purgePosts(world: World, postIds: string[]): void {
  for (const postId of postIds) {
    postsIn(world).delete(postId);
    // The likes go too, so that no rows are left that point to a story which is gone.
    for (const { userId } of world.table(likesTable).where(byPost, postId)) {
      setLiked(world, postId, userId, false);
    }
  }
  const everybody = world.table(usersTable).all();
  // One journal entry is addressed to all accounts and lists all the ids, whether or not an
  // account ever saw these stories. `entityId` can name just one, so clients need the payload for
  // the full list.
  addToJournal(
    world,
    everybody.map(({ id }) => id),
    {
      eventType: 'explore.purged',
      entityType: 'explore',
      entityId: postIds[0] ?? '',
      payload: { postIds },
    },
  );
}

whenAccountDeleted((world, userId) => {
  // Only the rows of this account go, so the counts of the stories it liked each fall by one.
  world.table(likesTable).deleteWhere((like) => like.userId === userId);
});
