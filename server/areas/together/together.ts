/*
 * Registers the HTTP routes for shared items: listing, creating, reading, responding, cancelling
 * and releasing. Routes for a single item pass through requireItemCall, which checks the account,
 * finds the item and lets a condition that has been met take effect before the handler looks at
 * the status. The handlers then check kind and role, save a changed copy or hand over to the
 * response functions, and itemFor shapes what a given user gets to see of an item.
 */
import type {
  AgreementAnswer,
  MemoryResponse,
  ReportedPosition,
  TogetherContext,
  TogetherItem,
  TogetherPage,
} from '../../../src/contract/together.ts';
import { numberField } from '../../fields.ts';
import { type Api, answer, type Call, Refusal, readBody, requireUserId } from '../../http.ts';
import { memberIdsOf } from '../../rows/conversations.ts';
import { displayNameOf, personOf } from '../../rows/people.ts';
import type { World } from '../../world.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';
import { pollsOf } from '../polls/pollStore.ts';
import { hasArrived, releaseIfMet } from './conditions.ts';
import { itemsOf, requireItem, saveItem, type TogetherRow } from './items.ts';
import { itemFor } from './itemView.ts';
import { createItem, type NewItemFields } from './newItems.ts';
import { answerAgreement, respondToMemory, withdrawAnswer } from './responses.ts';

const PAGE = 30;

/** A page that still shows one account must not act as another, to which the cookie belongs by now. */
function requireExpectedUser(call: Call): number {
  const userId = requireUserId(call);
  // A request without the header is refused as well, since undefined never equals the id as text.
  if (call.req.header('x-osmire-expected-user') === String(userId)) return userId;
  throw new Refusal(409, 'Another account is signed in by now.', 'ACCOUNT_CHANGED');
}

/**
 * The type parameter lets requireConditional pass on a row whose kind is already narrowed, so that
 * its callers can use rule and recipientId.
 */
interface ItemCall<Row extends TogetherRow = TogetherRow> {
  world: World;
  userId: number;
  item: Row;
}

function requireItemCall(call: Call): ItemCall {
  const world = call.get('world');
  const userId = requireExpectedUser(call);
  const item = requireItem(world, call.req.param('id') ?? '', userId);
  // Handlers must use this returned item, not the one found above: its status may have just
  // changed to released.
  return { world, userId, item: releaseIfMet(world, item) };
}

function requireConditional(call: Call): ItemCall<TogetherRow & { kind: 'conditional' }> {
  const { item, ...found } = requireItemCall(call);
  if (item.kind !== 'conditional') throw new Refusal(400, 'This is no conditional message.');
  return { ...found, item };
}

export function addTogetherArea(api: Api): void {
  api.get('/api/together/dialog/:id', (call) => {
    // Called for its refusal alone; the user id used below comes from requireDialogCall.
    requireExpectedUser(call);
    const { world, userId, dialog } = requireDialogCall(call);
    // The || also catches an empty value, which Number would turn into 0 and so into an empty
    // page. Text that is no number becomes NaN, and no place is smaller than that.
    const before = Number(call.req.query('before') || Number.POSITIVE_INFINITY);
    const older = itemsOf(world, dialog.id).filter((item) => item.place < before);
    // Takes the last 30 and turns them round, which relies on itemsOf giving the items by rising
    // place. With 31 older items the page holds the newest 30, and nextBefore is the place of the
    // last one on it; with exactly 30 it is left out.
    const page = older.slice(-PAGE).reverse();
    return answer<TogetherPage>(call, {
      items: page.map((item) => itemFor(world, releaseIfMet(world, item), userId)),
      ...(older.length > PAGE && { nextBefore: String(page.at(-1)?.place) }),
    });
  });

  api.get('/api/together/dialog/:id/context', (call) => {
    requireExpectedUser(call);
    const { world, dialog } = requireDialogCall(call);
    if (dialog.type === 'channel') throw new Refusal(400, 'Channels share nothing here.');
    // Polls without a messageId are dropped, so each poll in the answer can be tied to a message.
    return answer<TogetherContext>(call, {
      members: memberIdsOf(world, dialog.id).map((id) => ({
        id,
        name: displayNameOf(world, id),
        username: personOf(world, id).username,
      })),
      polls: pollsOf(world, dialog.id).flatMap(({ id, messageId, createdAt }) =>
        messageId === null ? [] : [{ id, messageId, createdAt }],
      ),
    });
  });

  api.post('/api/together', async (call) => {
    const body = await readBody<NewItemFields>(call);
    const userId = requireExpectedUser(call);
    const world = call.get('world');
    return answer<TogetherItem>(call, itemFor(world, createItem(world, userId, body), userId));
  });

  api.get('/api/together/:id', (call) => {
    const { world, userId, item } = requireItemCall(call);
    return answer<TogetherItem>(call, itemFor(world, item, userId));
  });

  api.put('/api/together/:id/response', async (call) => {
    // The body is awaited before the item is looked up. From there to the save nothing waits, so
    // two responses arriving together cannot both start from the same old row.
    const body = await readBody<MemoryResponse & AgreementAnswer>(call);
    const { world, userId, item } = requireItemCall(call);
    if (item.kind === 'memory') respondToMemory(world, item, userId, body);
    else if (item.kind === 'agreement') answerAgreement(world, item, userId, body);
    else throw new Refusal(400, 'A conditional message takes no answer.');
    return answer(call, {});
  });

  api.delete('/api/together/:id/response', (call) => {
    const { world, userId, item } = requireItemCall(call);
    if (item.kind !== 'agreement') throw new Refusal(400, 'Only an agreement has answers.');
    withdrawAnswer(world, item, userId);
    return answer(call, {});
  });

  api.put('/api/together/:id/cancel', (call) => {
    const { world, userId, item } = requireItemCall(call);
    if (item.creatorId !== userId) throw new Refusal(403, 'Only its creator can cancel this.');
    // These are the two states in which nothing has been decided yet. Cancelling twice succeeds
    // without another save, while results such as 'matched' or 'approved' cannot be undone here.
    if (item.status === 'pending' || item.status === 'no_match') {
      saveItem(world, { ...item, status: 'cancelled' });
    } else if (item.status !== 'cancelled') {
      throw new Refusal(409, 'This can no longer be cancelled.');
    }
    return answer(call, {});
  });

  api.put('/api/together/:id/release', (call) => {
    const { world, userId, item } = requireConditional(call);
    // Even the sender is refused when the rule is a date, a place or another condition: those
    // messages open by their condition alone.
    if (item.creatorId !== userId || item.rule.type !== 'manual') {
      throw new Refusal(403, 'Only its sender can release this, if nothing else does.');
    }
    // A repeated release is accepted quietly, so a client may send the request again.
    if (item.status === 'pending') saveItem(world, { ...item, status: 'released' });
    else if (item.status !== 'released') throw new Refusal(409, 'This message was cancelled.');
    return answer(call, {});
  });

  api.post('/api/together/:id/location', async (call) => {
    const body = await readBody<ReportedPosition>(call);
    const { world, userId, item } = requireConditional(call);
    if (item.recipientId !== userId) throw new Refusal(403, 'Only the recipient can arrive.');
    const position = {
      lat: numberField(body, 'lat', -90, 90),
      lng: numberField(body, 'lng', -180, 180),
      accuracy: numberField(body, 'accuracy', 0, Number.MAX_VALUE),
    };
    // A message that is no longer pending keeps its status, and the recipient is simply told what
    // it is. On arrival the saved row gains only the new status, not the position.
    const arrives = item.status === 'pending' && hasArrived(item.rule, position);
    const { status } = arrives ? saveItem(world, { ...item, status: 'released' }) : item;
    return answer(call, { status });
  });
}
