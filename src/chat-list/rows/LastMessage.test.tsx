/*
 * Checks that a row falls back to earlier messages as later ones are hidden, in the same way for
 * private conversations, groups and channels. Each kind has a helper that creates a conversation,
 * has Ada write into it and returns the ids. The test then acts as Bea, hides messages step by
 * step through the store, and compares both the rendered row and the cached list.
 */
import { QueryClientProvider, useQuery } from '@tanstack/react-query';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { listedDialog } from '@/api/listedDialog';
import { queryClient } from '@/api/queryClient';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { useLatestMessages } from '@/messaging/dialogs/latestMessages';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import {
  addTestMessages,
  createTestChannel,
  createTestDialog,
  createTestGroup,
} from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { writeMessage } from '@/testing/encryptedMessages';
import { write } from '@/testing/groupMembers';
import { actAs, type Person } from '@/testing/people';
import { LastMessage } from './LastMessage';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [bea, ada] = await meetPeople();
});
// The store outlives a single case, so ids hidden in one would otherwise still be hidden in the
// next.
afterEach(() => useHiddenMessagesStore.getState().clear());
afterAll(part);

/**
 * Takes the dialog from the live query instead of a fixed prop, so the row follows each change to
 * the cached list. Until the list has arrived it renders nothing.
 */
function Row({ dialogId }: { dialogId: number }) {
  const { data } = useQuery(dialogsQuery());
  const dialog = data?.find((each) => each.dialogId === dialogId);
  return dialog && <LastMessage dialog={dialog} />;
}

/**
 * Words are sealed one after another, which keeps the order of encryption equal to the order in
 * which they are added.
 */
const inPrivate = async (words: string[]) => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const sealed = [];
  for (const text of words) sealed.push(await writeMessage(ada, bea, text));
  return { dialogId, ids: await addTestMessages(dialogId, ada.userId, sealed) };
};
const inGroup = async (words: string[]) => {
  const dialogId = await createTestGroup([ada.userId, bea.userId]);
  const sealed = [];
  for (const text of words) {
    // Group text is sealed for a particular conversation, so the group has to exist first.
    const content = await write(ada, dialogId, text);
    sealed.push({ content, e2eeEncrypted: true, e2eeProtocol: 'OGS1' as const });
  }
  return { dialogId, ids: await addTestMessages(dialogId, ada.userId, sealed) };
};
/**
 * Channel messages are added as plain words, so this case covers the path without decryption.
 */
const inChannel = async (words: string[]) => {
  const dialogId = await createTestChannel([ada.userId, bea.userId]);
  return { dialogId, ids: await addTestMessages(dialogId, ada.userId, words) };
};

test.each([
  ['a private conversation', inPrivate],
  ['a group', inGroup],
  ['a channel', inChannel],
])(
  'in %s, what was deleted for oneself on another device gives way to what was said before',
  async (_, say) => {
    const { dialogId, ids } = await say(['One', 'Two', 'Three', 'Four']);
    // The zeros satisfy the type checker, for which an array element may be undefined.
    const [one = 0, two = 0, three = 0, four = 0] = ids;
    await actAs(bea);
    // Drops what the queries cached for whoever acted before, so the list is read anew as Bea.
    await queryClient.resetQueries();
    const { merge } = useHiddenMessagesStore.getState();
    // Hidden before the first render: the row has to pass over Four right from the start.
    merge([four]);
    const { container } = await render(
      <QueryClientProvider client={queryClient}>
        <Row dialogId={dialogId} />
      </QueryClientProvider>,
    );
    // A staleTime of 0 makes each call go to the server instead of returning the cached list.
    const readList = () => queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
    await expect.poll(() => container.textContent).toBe('Three');
    merge([three]);
    await expect.poll(() => container.textContent).toBe('Two');
    // The server goes on naming it, also to a page that has nothing but its list.
    useLatestMessages.setState({ byDialog: {} });
    await readList();
    // Four and Three are hidden by now, so the freshly read list must name Two, even with the
    // store of latest messages emptied.
    expect(listedDialog(dialogId)?.lastMessage?._id).toBe(two);
    // This hides the last two of the four, so the row must say that there are none, and after
    // another read the list must hold null.
    merge([one, two]);
    await expect.poll(() => container.textContent).toBe('No messages yet');
    await readList();
    expect(listedDialog(dialogId)?.lastMessage).toBeNull();
  },
);
