/*
 * Answers four searches: the viewer's dialogs with public channels, messages within one
 * conversation, public rooms, and the owner of a mentioned handle. All of them scan the world's
 * rows on each request, and the three that return lists cut them to the same number of hits. Names
 * go through one matcher, message text through another. What a viewer may not read is left out of
 * the hits or refused.
 */
import type {
  DialogSearchHit,
  MentionTarget,
  PublicRoomHit,
} from '../../../src/contract/search.ts';
import { searchFor, searchForName } from '../../../src/lib/searchText.ts';
import { type Api, answer, Refusal, requireUserId, searchParam } from '../../http.ts';
import { dialogsTable, findMember, membersOf } from '../../rows/conversations.ts';
import { messageFor, visibleMessages } from '../../rows/messages.ts';
import { findUserByName } from '../../rows/users.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';
import { findByHandle } from '../dialogs/dialogInfo.ts';
import { dialogSummaries } from '../dialogs/dialogViews.ts';
import { joinIsPending } from '../groups/joinRequests.ts';

const MOST_HITS = 50;

/** Nothing matches an empty search. */
function nameMatcher(query: string) {
  // Built once for a query and then used on all names. A missing name counts as empty text, and
  // one matching name is enough.
  const isWanted = searchForName(query);
  return (...names: (string | null | undefined)[]) =>
    query !== '' && names.some((name) => isWanted(name ?? ''));
}

export function addSearchRoutes(api: Api): void {
  api.get('/api/search/dialogs', (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const matches = nameMatcher(searchParam(call));
    // Own conversations match by title or by any name of the other participant, including the
    // viewer's own name for a contact. The last message is shown only if it is not end-to-end
    // encrypted.
    const own = dialogSummaries(world, userId)
      .filter(({ title, participant }) =>
        matches(title, participant?.username, participant?.displayName, participant?.contactName),
      )
      .map(({ dialogId, type = 'direct', title, participant, lastMessage }) => ({
        dialogId,
        type,
        ...(title !== null && { title }),
        ...(participant && {
          participant: {
            avatarUrl: participant.avatarUrl,
            username: participant.username,
            platformRole: participant.platformRole,
          },
        }),
        ...(lastMessage && !lastMessage.e2eeEncrypted && { lastMessage: lastMessage.content }),
      }));
    // Channels the viewer has joined are left out, since they are among the own dialogs already.
    // Own hits come first and survive the cut: with 48 of them and 5 channels, only 2 channels are
    // returned.
    const channels = world
      .table(dialogsTable)
      .filter(
        (dialog) =>
          dialog.type === 'channel' &&
          dialog.isPublic &&
          matches(dialog.title, dialog.publicUsername) &&
          findMember(world, dialog.id, userId) === undefined,
      )
      .map(({ id, type, title, publicUsername }) => ({
        dialogId: id,
        type,
        title,
        ...(publicUsername !== null && { publicUsername }),
        discoverable: true,
      }));
    return answer<{ dialogs: DialogSearchHit[] }>(call, {
      dialogs: [...own, ...channels].slice(0, MOST_HITS),
    });
  });

  api.get('/api/search/dialogs/:id/messages', (call) => {
    const { world, dialog, member } = requireDialogCall(call);
    const query = searchParam(call);
    const isWanted = searchFor(query);
    // The server cannot read what is end-to-end encrypted.
    const found =
      dialog.type === 'direct' || query === ''
        ? []
        : visibleMessages(world, member).filter(
            (message) => !message.e2eeEncrypted && isWanted(message.content),
          );
    // Takes the hits from the end of the list and turns them round. Of 120 found, those at index
    // 119 down to 70 are returned; with fewer than 50 all of them are.
    const messages = found.slice(-MOST_HITS).reverse();
    return answer(call, {
      messages: messages.map((message) => messageFor(world, message, member)),
    });
  });

  api.get('/api/search/public', (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const matches = nameMatcher(searchParam(call));
    // Unlike the dialog search, this one keeps rooms the viewer is already in and marks them with
    // isMember. Only titles and public names are compared.
    const found = world
      .table(dialogsTable)
      .filter((dialog) => dialog.isPublic && matches(dialog.title, dialog.publicUsername));
    // Cut before mapping, so members are counted and join requests looked up for at most 50 rooms.
    return answer<{ results: PublicRoomHit[] }>(call, {
      results: found.slice(0, MOST_HITS).map((dialog) => ({
        id: dialog.id,
        title: dialog.title ?? '',
        type: dialog.type === 'channel' ? 'channel' : 'group',
        ...(dialog.avatarUrl !== null && { avatarUrl: dialog.avatarUrl }),
        ...(dialog.publicUsername !== null && { publicUsername: dialog.publicUsername }),
        memberCount: membersOf(world, dialog.id).length,
        joinPolicy: dialog.joinPolicy,
        joinPending: joinIsPending(world, dialog.id, userId),
        isMember: findMember(world, dialog.id, userId) !== undefined,
      })),
    });
  });

  api.get('/api/search/mention/:handle', (call) => {
    const viewerId = requireUserId(call);
    const world = call.get('world');
    const handle = call.req.param('handle');
    // Users are tried first, so a user wins if a dialog has the same handle.
    const user = findUserByName(world, handle);
    if (user !== undefined) {
      return answer<{ target: MentionTarget }>(call, {
        target: { kind: 'user', id: user.id, username: user.username },
      });
    }
    const dialog = findByHandle(world, handle);
    if (dialog === undefined) throw new Refusal(404, 'Nobody has this handle.');
    // Outsiders get a 403 for a private dialog, not the 404 of an unused handle; its members get
    // the target as usual.
    if (!dialog.isPublic && findMember(world, dialog.id, viewerId) === undefined) {
      throw new Refusal(403, 'This is private. Ask a member to add you.');
    }
    const { id, publicUsername } = dialog;
    return answer<{ target: MentionTarget }>(call, {
      target: { kind: 'channel', id, username: publicUsername },
    });
  });
}
