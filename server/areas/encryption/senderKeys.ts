/*
 * Keeps the encrypted sender keys that a group member uploads, one row for each recipient, until
 * those recipients fetch them. An upload replaces the row with the same dialog, sender, recipient
 * and distribution id, clears the matching request and tells the recipients over the hub. They
 * then read their rows in pages and acknowledge them by id. A recipient who lacks a key leaves a
 * request, which reaches the sender at once and can also be listed later. Both tables describe a
 * key by the same four fields, so one condition can clear both when an account or a dialog is
 * deleted.
 */
import type {
  SenderKeyDistributionRow,
  SenderKeyRequest,
  SenderKeyResend,
  SenderKeyUpload,
} from '../../../src/contract/encryption.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import { findMember, requireMembership, whenDialogDeleted } from '../../rows/conversations.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { fromBase64 } from './bytes.ts';

/**
 * The two fields added here serve only the server: the list route takes both off before it
 * answers.
 */
interface DistributionRow extends SenderKeyDistributionRow {
  recipientId: number;
  /** Collected rows stay: new devices and old messages need them. */
  collected: boolean;
}

/**
 * Together these four fields name one key for one recipient. Stored keys and requests share them,
 * which is how an upload finds the request that it fulfils.
 */
type KeyPath = Pick<DistributionRow, 'dialogId' | 'senderId' | 'recipientId' | 'distributionId'>;
/**
 * Dialog 7, sender 3, recipient 5 and distribution id "abc=" give "7:3:5:abc=". The three numbers
 * come first, so the free text at the end cannot be confused with them.
 */
const pathText = (row: KeyPath) =>
  `${row.dialogId}:${row.senderId}:${row.recipientId}:${row.distributionId}`;

const distributionsTable = defineTable<DistributionRow>('senderKeys');
const byRecipient: Index<DistributionRow> = (row) => row.recipientId;
/**
 * Rows are stored under a running number, so this index is the way to find an earlier upload for
 * the same path.
 */
const byPath: Index<DistributionRow> = pathText;

interface RequestRow extends KeyPath {
  createdAt: number;
}

const requestsTable = defineTable<RequestRow>('senderKeyRequests');
/**
 * Requests are looked up by the member who has to answer them, not by the one who asked.
 */
const bySender: Index<RequestRow> = (row) => row.senderId;

const PAGE = 200;
const MOST_ENTRIES = 500;
/**
 * 24 × 3,600,000 = 86,400,000 milliseconds, one day.
 */
const REQUEST_MILLISECONDS = 24 * 3600_000;

type Entry = SenderKeyUpload['entries'][number];

/**
 * Accepts the whole list or refuses it: one bad entry, or more than 500 of them, ends in a 400. An
 * empty list passes. Other properties of an entry are not removed here, but storeDistribution
 * copies just the two ciphertexts.
 */
function readEntries(raw: unknown): Entry[] {
  // The id is tested first, with `?.`, so a null entry fails there and the later property reads
  // are not reached. historyCiphertext may be left out, but null is refused because its type is
  // "object".
  const isEntry = (entry: Entry) =>
    Number.isSafeInteger(entry?.recipientId) &&
    typeof entry.ciphertext === 'string' &&
    ['string', 'undefined'].includes(typeof entry.historyCiphertext);
  if (Array.isArray(raw) && raw.length <= MOST_ENTRIES && raw.every(isEntry)) return raw;
  throw new Refusal(400, 'The keys for the members are not valid.');
}

function readDistributionId(body: { readonly distributionId?: unknown }): string {
  const distributionId = textField(body, 'distributionId', 200);
  // The decoded bytes are dropped, and the text as it was sent stays the id. Paths are therefore
  // compared as text, not as bytes.
  fromBase64(distributionId);
  return distributionId;
}

/** A key sent again gets a new number, so that a recipient who could not read the old one collects it. */
function storeDistribution(world: World, path: KeyPath, entry: Entry): void {
  const table = world.table(distributionsTable);
  // Removes the earlier row for this path before the new one is stored, so a path has one row at a
  // time. If an upload names a recipient twice, the later entry is the one that stays.
  for (const old of table.where(byPath, pathText(path))) table.delete(old.id);
  const { ciphertext, historyCiphertext } = entry;
  const id = table.nextId();
  // `collected` starts as false even if the replaced row had been collected, so the new key shows
  // up in the recipient's normal list.
  table.set(id, { id, ...path, ciphertext, historyCiphertext, collected: false });
  // The new key answers the request for this path, if there was one, so the sender no longer finds
  // it in the list of open requests.
  world.table(requestsTable).delete(pathText(path));
}

/**
 * Stores one key for each recipient who is a member and reports the others in `skipped`. With
 * entries for members 5 and 6 and for 9, who is not in the dialog, it stores two rows and answers
 * `skipped: [9]`.
 */
async function distribute(call: Call): Promise<Response> {
  const body = await readBody<SenderKeyUpload>(call);
  const senderId = requireUserId(call);
  const world = call.get('world');
  const { dialog } = requireMembership(world, idParam(call, 'id'), senderId);
  const distributionId = readDistributionId(body);
  const recipients: number[] = [];
  const skipped: number[] = [];
  // readEntries runs once, before the first pass of the loop, so an invalid list is refused while
  // nothing has been stored yet.
  for (const entry of readEntries(body.entries)) {
    const { recipientId } = entry;
    // Membership can change between the encryption on the sender's device and this upload. Such an
    // entry is left out, without failing the rest.
    if (findMember(world, dialog.id, recipientId) === undefined) skipped.push(recipientId);
    else {
      const path = { dialogId: dialog.id, senderId, recipientId, distributionId };
      storeDistribution(world, path, entry);
      recipients.push(recipientId);
    }
  }
  // The event names only the dialog and the sender. The ciphertext itself has to be fetched
  // through the list route.
  const news = { dialogId: dialog.id, senderId };
  world.hub.toUsers(recipients, 'group_sender_key_available', news);
  return answer(call, { skipped });
}

/**
 * Here the caller is the recipient and the body names the sender, the reverse of distribute. Both
 * must be members of the dialog.
 */
async function requestKey(call: Call): Promise<Response> {
  const body = await readBody<SenderKeyResend>(call);
  const recipientId = requireUserId(call);
  const world = call.get('world');
  const { dialog } = requireMembership(world, idParam(call, 'id'), recipientId);
  // Made a number, because it becomes part of the stored row and is compared with numeric user
  // ids.
  const senderId = Number(body.senderId);
  if (findMember(world, dialog.id, senderId) === undefined) {
    throw new Refusal(404, 'This person is not a member.');
  }
  const distributionId = readDistributionId(body);
  const path = { dialogId: dialog.id, senderId, recipientId, distributionId };
  const table = world.table(requestsTable);
  // An open request keeps its first time, so asking again does not prolong its day. An expired one
  // is overwritten under the same key and starts a new day.
  if (!isOpen(world, table.get(pathText(path)))) {
    table.set(pathText(path), { ...path, createdAt: world.now() });
  }
  const request = { dialogId: dialog.id, recipientId, distributionId };
  // Sent on every call, also when the request was already open, so asking again reminds the
  // sender.
  world.hub.toUser(senderId, 'group_sender_key_requested', request);
  return answer(call, {});
}

/**
 * A request is open for less than a day: at exactly 86,400,000 milliseconds it is closed. Closing
 * deletes nothing. The row stays until a new key, a new request or the deletion of an account or
 * dialog replaces or removes it.
 */
function isOpen(world: World, request: RequestRow | undefined): boolean {
  return request !== undefined && world.now() - request.createdAt < REQUEST_MILLISECONDS;
}

export function addSenderKeyRoutes(api: Api): void {
  api.post('/api/e2ee/groups/:id/sender-key', distribute);
  api.post('/api/e2ee/groups/:id/sender-key/request', requestKey);

  // Lists the caller's own keys, by default those not yet collected. `afterId` continues behind an
  // id already received, `all=1` adds the collected rows, and the dialog and distribution filters
  // apply only when given. An `afterId` that is no number becomes NaN, which no id exceeds, so the
  // list is then empty.
  api.get('/api/e2ee/groups/sender-keys', (call) => {
    const userId = requireUserId(call);
    const { dialogId, distributionId, afterId, all } = call.req.query();
    const rows = call
      .get('world')
      .table(distributionsTable)
      .where(byRecipient, userId)
      .filter(
        (row) =>
          row.id > Number(afterId || 0) &&
          (all === '1' || !row.collected) &&
          (!dialogId || row.dialogId === Number(dialogId)) &&
          (!distributionId || row.distributionId === distributionId),
      );
    // Cut after filtering, so a page holds up to 200 rows that match, not 200 rows of which some
    // match.
    const distributions = rows
      .slice(0, PAGE)
      .map(({ recipientId: _, collected: __, ...distribution }) => distribution);
    return answer<{ distributions: SenderKeyDistributionRow[] }>(call, { distributions });
  });

  // Marks keys as collected so that the normal list leaves them out. The rows themselves stay and
  // can still be read with `all=1`. Acknowledging the same id twice changes nothing more.
  api.post('/api/e2ee/groups/sender-keys/ack', async (call) => {
    const { ids } = await readBody<{ ids: number[] }>(call);
    const userId = requireUserId(call);
    const table = call.get('world').table(distributionsTable);
    // A body without an array of ids counts as an empty list and gets the usual answer.
    for (const id of Array.isArray(ids) ? ids : []) {
      const row = table.get(id);
      // An unknown id gives undefined here, which also differs from the user id. Missing rows and
      // those of other recipients are thus passed over alike, and the caller is not told.
      if (row?.recipientId !== userId) continue;
      row.collected = true;
      table.set(id, row);
    }
    return answer(call, {});
  });

  api.get('/api/e2ee/groups/sender-key-requests', (call) => {
    const world = call.get('world');
    const rows = world.table(requestsTable).where(bySender, requireUserId(call));
    // Expired requests are still in the table, so they have to be filtered out at each reading.
    const open = rows.filter((row) => isOpen(world, row));
    return answer<{ requests: SenderKeyRequest[] }>(call, {
      requests: open.map(({ dialogId, recipientId, distributionId }) => ({
        dialogId,
        recipientId,
        distributionId,
      })),
    });
  });
}

/**
 * Takes a single condition for both tables, which works because it reads only path fields and both
 * kinds of row have them.
 */
function forgetKeys(world: World, concerns: (row: KeyPath) => boolean): void {
  world.table(distributionsTable).deleteWhere(concerns);
  world.table(requestsTable).deleteWhere(concerns);
}

// Matches either side, so the keys that this account sent to others go as well as those it
// received.
whenAccountDeleted((world, userId) =>
  forgetKeys(world, (row) => row.senderId === userId || row.recipientId === userId),
);
whenDialogDeleted((world, dialogId) => forgetKeys(world, (row) => row.dialogId === dialogId));
