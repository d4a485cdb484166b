/*
 * Offers ways to pass a story on: copy its text, keep it in the saved messages, or send it to a
 * chat. The `shared` field of the `stories` store decides whether the dialog is open and for which
 * post, so any card can open it without holding a dialog itself. Inside, the chats come from the
 * messaging hooks and are narrowed by posting rights and the search text. Each press goes back to
 * the store, whose `running` set drives the spinners.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import type { ExplorePost } from '@/contract/explore';
import { useVisit } from '@/explore/visit';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { searchForName } from '@/lib/searchText';
import { DialogAvatar } from '@/messaging/dialogs/DialogAvatar';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { useDialogsToChoose } from '@/messaging/dialogs/dialogHooks';
import { mayPost } from '@/messaging/dialogs/mayPost';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { BookmarkIcon, CheckIcon, CopyIcon, SendIcon, VerifiedIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { ResultRow } from '@/ui/search/ResultRow';
import { SearchInput } from '@/ui/search/SearchInput';
import { withoutAt } from './authorMark';

/**
 * Labels by dialog type. A dialog without a type is shown as direct.
 */
const kinds = { direct: text('Direct'), group: text('Group'), channel: text('Channel') };

function ShareStory({ post }: { post: ExplorePost }) {
  const { stories } = useVisit();
  // Subscribes to the whole state, as three of its fields are needed here. Any change in the store
  // therefore renders this content again.
  const { isCopied, bookmarks, running } = useStore(stories);
  const dialogs = useDialogsToChoose();
  const [search, setSearch] = useState('');
  const isWanted = searchForName(search);
  // Undefined means that the chats are not there yet and shows the spinner; an empty array means
  // that none fits and shows the message. The optional chaining keeps the two apart. Chats that
  // may not be posted to are dropped before names are worked out and searched.
  const found = dialogs
    ?.filter(mayPost)
    .map((dialog) => ({ dialog, ...getDialogDisplayInfo(dialog) }))
    .filter(({ name }) => isWanted(name));
  const isSaved = bookmarks.has(post.id);
  return (
    <div className="share-story">
      <p>
        <small>
          <bdi>@{withoutAt(post.persona_name)}</bdi> <VerifiedIcon size={15} />
        </small>
        <b dir="auto">{post.title}</b>
      </p>
      <div className="share-ways">
        <Button
          variant="secondary"
          leftIcon={isCopied ? <CheckIcon /> : <CopyIcon />}
          onClick={() => void stories.copyStoryText(post)}
        >
          {translate(isCopied ? 'Copied!' : 'Copy Formatted Text')}
        </Button>
        <Button
          variant="secondary"
          leftIcon={isSaved ? <CheckIcon /> : <BookmarkIcon />}
          loading={running.has(`save:${post.id}`)}
          onClick={() => void stories.toggleStoryBookmark(post)}
        >
          {translate(isSaved ? 'In Saved' : 'Save to Messages')}
        </Button>
      </div>
      <h3>{translate('Forward to Chats & Groups')}</h3>
      <SearchInput
        type="search"
        placeholder={translate('Search contacts or groups…')}
        value={search}
        onType={setSearch}
      />
      <div className="story-share-list">
        {found === undefined && <Spinner className="mx-auto my-8" size={24} />}
        {found?.length === 0 && (
          <p className="px-2 py-4 text-muted">{translate('No chats found')}</p>
        )}
        {found?.map(({ dialog, name }) => {
          // The key holds both the post and the chat, so sending to one chat disables only its own
          // row. For post 7 and dialog 12 it is `forward:7:12`.
          const isSending = running.has(`forward:${post.id}:${dialog.dialogId}`);
          return (
            <ResultRow
              key={dialog.dialogId}
              picture={<DialogAvatar dialog={dialog} size={40} />}
              name={name}
              disabled={isSending}
              end={
                isSending ? (
                  <Spinner size={18} />
                ) : (
                  <span className="share-send">
                    {translate('Send')}
                    <SendIcon size={16} />
                  </span>
                )
              }
              onPress={() => void stories.shareStoryToChat(post, dialog)}
            >
              <span className="result-detail">{translate(kinds[dialog.type ?? 'direct'])}</span>
            </ResultRow>
          );
        })}
      </div>
    </div>
  );
}

/** Sends a story to people, or keeps it. */
export function ShareStoryDialog() {
  // `shared` is the live value and `shown` the last story that was not null. Opening A sets both
  // to A; closing makes `shared` null but leaves A as content; opening B replaces it. The key by
  // post id then gives B a new content component with an empty search field.
  const { stories } = useVisit();
  const shared = useStore(stories, (state) => state.shared);
  // Still there while the dialog leaves.
  const [shown, show] = useState(shared);
  // State is set during rendering, so React starts over with the new story before it draws the old
  // one. Both conditions are needed: the first keeps the story on closing, the second ends the
  // repetition.
  if (shared !== null && shown !== shared) show(shared);
  return (
    <Modal
      open={shared !== null}
      onClose={() => stories.openShare(null)}
      title={translate('Share Explore Story')}
      initialFocus="panel"
    >
      {shown && <ShareStory key={shown.id} post={shown} />}
    </Modal>
  );
}
