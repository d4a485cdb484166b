/*
 * Holds what one person does with stories and the marks that follow from it, in a vanilla zustand
 * store joined with its actions. Likes, bookmarks and shares pass through one guard, which marks
 * them as running, reports failures and clears the mark again. Likes change the feed, while
 * bookmarks are kept in local storage under a key of the user. Since the user may sign out during
 * a request, the session is asked again after waits before anything more is sent, marked or
 * announced.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import { describeApiError, isApiError } from '@/api/errors';
import type { DialogDetail, DialogSummary } from '@/contract/dialogs';
import type { ExplorePost } from '@/contract/explore';
import { sendTargetOf } from '@/conversation/actions/forwardMessages';
import { likePost } from '@/explore/feed/exploreApi';
import type { ExploreFeed } from '@/explore/feed/exploreFeed';
import { likesOf } from '@/explore/feed/postList';
import { exploreLabelTexts } from '@/explore/labels';
import { text } from '@/i18n/text';
import { getLanguage, translate } from '@/i18n/translate';
import { safeStorage } from '@/lib/storage';
import { createSavedMessages, getDialog } from '@/messaging/api/dialogs';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { sendTextMessage } from '@/messaging/send/sendText';
import { isSignedIn } from '@/session/session';
import { copyText } from '@/ui/overlays/copyText';
import { toast } from '@/ui/overlays/toast';
import { formatStoryForChat, storyMessage } from './storyMessage';

const COPIED_MS = 2000;

interface StoryMarks {
  expanded: ReadonlySet<string>;
  /**
   * Posts are added here and not taken out again, so a picture that failed stays hidden as long as
   * this store lives.
   */
  failedPictures: ReadonlySet<string>;
  bookmarks: ReadonlySet<string>;
  /** What is being done: the id of a post for a like, `save:` and `forward:` with more behind them. */
  running: ReadonlySet<string>;
  /**
   * The story being shared, or null when none is.
   */
  shared: ExplorePost | null;
  /**
   * One flag for all stories, not one for each post.
   */
  isCopied: boolean;
}

/** What somebody does with the stories of one visit, and what they are marked with. */
export interface StoryActions extends StoreApi<StoryMarks> {
  toggleStoryLike: (post: ExplorePost) => Promise<void>;
  toggleStoryBookmark: (post: ExplorePost) => Promise<void>;
  shareStoryToChat: (post: ExplorePost, dialog: DialogSummary) => Promise<void>;
  copyStoryText: (post: ExplorePost) => Promise<void>;
  setExpanded: (postId: string, isExpanded: boolean) => void;
  hidePicture: (postId: string) => void;
  openShare: (post: ExplorePost | null) => void;
}

/**
 * Copies the set, since a changed set under the old reference would look unchanged to whoever
 * selects it from the store.
 */
function toggled(set: ReadonlySet<string>, entry: string, isIn: boolean): ReadonlySet<string> {
  const next = new Set(set);
  if (isIn) next.add(entry);
  else next.delete(entry);
  return next;
}

/**
 * A missing entry, broken JSON or a value that is no list all give an empty set, and entries that
 * are no strings are dropped.
 */
function readBookmarks(key: string): ReadonlySet<string> {
  try {
    const stored: unknown = JSON.parse(safeStorage.get(key) ?? '[]');
    return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []);
  } catch {
    return new Set();
  }
}

export function createStoryActions(userId: number, feed: ExploreFeed): StoryActions {
  const bookmarksKey = `osmire.saved_cards.${userId}`;
  const store = createStore<StoryMarks>()(() => ({
    expanded: new Set(),
    failedPictures: new Set(),
    bookmarks: readBookmarks(bookmarksKey),
    running: new Set(),
    shared: null,
    isCopied: false,
  }));
  const { getState: now, setState: set } = store;
  let copiedTimer: ReturnType<typeof setTimeout> | undefined;

  /** Nothing is done twice at once. Who has left hears of no failure. */
  async function once(key: string, failure: 'likeError' | 'sendError', work: () => Promise<void>) {
    // The check and the mark below run without a wait between them, so a second press finds the
    // first. Work under other keys goes on side by side.
    if (now().running.has(key)) return;
    set({ running: toggled(now().running, key, true) });
    try {
      await work();
    } catch (error) {
      // Errors of the API can explain themselves; for others the toast shows the general label
      // alone.
      const reason = isApiError(error) ? describeApiError(error) : undefined;
      if (isSignedIn(userId)) toast.error(exploreLabelTexts[getLanguage()][failure], reason);
    }
    // Reached after success, failure and an early return of the work. The state is read afresh,
    // because other work may have started or ended meanwhile.
    set({ running: toggled(now().running, key, false) });
  }

  function setBookmark(postId: string, isOn: boolean): void {
    // Another tab may have added some.
    const bookmarks = toggled(readBookmarks(bookmarksKey), postId, isOn);
    // Storage and store get the same set, so marks from another tab show up here too.
    safeStorage.set(bookmarksKey, JSON.stringify([...bookmarks]));
    set({ bookmarks });
  }

  // False means that the user has left, which is no failure. A message that did not go out throws
  // instead, so that the guard reports it.
  async function send(post: ExplorePost, dialog: DialogSummary | DialogDetail): Promise<boolean> {
    const target = await sendTargetOf(dialog, userId);
    if (!isSignedIn(userId)) return false;
    const text = storyMessage(post, getLanguage() === 'fa');
    if (await sendTextMessage({ ...target, text })) return true;
    throw new Error('The story was not sent.');
  }

  return {
    ...store,

    toggleStoryLike: (post) =>
      once(post.id, 'likeError', async () => {
        const { id, liked, likes_count } = post;
        const count = likesOf(post) + (liked ? -1 : 1);
        // Shown before the server answers: an unliked post with 3 likes goes to 4 at once, and the
        // count never falls below 0.
        feed.changePost(id, { liked: !liked, likes_count: Math.max(0, count) });
        try {
          // The answer of the server then replaces the guess.
          feed.changePost(id, await likePost(id, !liked));
        } catch (error) {
          // Puts back the values taken from the post before the change, then throws on so that the
          // guard can show the failure.
          feed.changePost(id, { liked, likes_count });
          throw error;
        }
      }),

    toggleStoryBookmark: (post) =>
      once(`save:${post.id}`, 'sendError', async () => {
        if (now().bookmarks.has(post.id)) {
          // Removal touches the mark alone; the message sent earlier is not taken back.
          setBookmark(post.id, false);
          toast.success('Removed from bookmarks');
          return;
        }
        const { dialogId } = await createSavedMessages();
        if (!isSignedIn(userId)) return;
        const dialog = await getDialog(dialogId);
        if (!isSignedIn(userId) || !(await send(post, dialog))) return;
        // Marked after the message has gone out, so a failed send leaves no bookmark behind.
        setBookmark(post.id, true);
        toast.success('🔖 Saved to your Saved Messages!');
      }),

    shareStoryToChat: (post, dialog) =>
      once(`forward:${post.id}:${dialog.dialogId}`, 'sendError', async () => {
        if (!(await send(post, dialog))) return;
        toast.success(translate('Shared with {0}', [getDialogDisplayInfo(dialog).name]));
        // Another story may have been opened for sharing during the send, and that one must stay
        // open.
        if (now().shared?.id === post.id) set({ shared: null });
      }),

    async copyStoryText(post) {
      // The clipboard gets the whole text, not the version cut to the length of a message.
      const isCopied = await copyText(
        formatStoryForChat(post, getLanguage() === 'fa'),
        text('Full story copied to clipboard! ✨'),
        text('Failed to copy'),
      );
      if (!isCopied) return;
      // Without this, a second copy after 1500 ms would lose its mark 500 ms later, when the first
      // timer runs out.
      clearTimeout(copiedTimer);
      set({ isCopied: true });
      copiedTimer = setTimeout(() => set({ isCopied: false }), COPIED_MS);
    },

    setExpanded: (postId, isExpanded) =>
      set({ expanded: toggled(now().expanded, postId, isExpanded) }),
    hidePicture: (postId) => set({ failedPictures: toggled(now().failedPictures, postId, true) }),
    openShare: (shared) => set({ shared }),
  };
}
