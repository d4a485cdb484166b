/*
 * Keeps a hash-linked chain of signed states for a group, and answers with that chain or with the
 * current roster and its public keys. A posted state is decoded, checked against the last stored
 * link, verified with the caller's signing key and then stored as base64 beside its signature.
 * Stored links are decoded again when the next one arrives. The roster comes from the conversation
 * rows and account keys, not from the signed states.
 */
import { createHash } from 'node:crypto';
import type { GroupSecurity, GroupStateEntry } from '../../../src/contract/encryption.ts';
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
import { isReady, keysOf } from '../../rows/accountKeys.ts';
import {
  type DialogRow,
  membersOf,
  requireManager,
  requireMembership,
  whenDialogDeleted,
} from '../../rows/conversations.ts';
import { displayNameOf, personOf } from '../../rows/people.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { tellOfDialog } from '../dialogs/dialogNews.ts';
import { fromBase64, importP256Key, isSignedBy } from './bytes.ts';

interface StateRow extends GroupStateEntry {
  dialogId: number;
}

const statesTable = defineTable<StateRow>('groupStates');
const byDialog: Index<StateRow> = (row) => row.dialogId;

interface GroupState {
  dialogId: number;
  epoch: number;
  changedBy: number;
  previousHash: Buffer;
  admins: number[];
}

const HEADER = Buffer.from('osmire/ogst1/state/v1\0');

/**
 * Accepts one spelling for a set of ids: positive, strictly rising, separated by commas. '3,7'
 * passes; '7,3' and '3,3' do not rise, '03' joins back to '3', and an empty text becomes 0, which
 * is not above 0.
 */
function readIds(text: string): number[] {
  const ids = text.split(',').map(Number);
  const rising = ids.every((id, place) => Number.isInteger(id) && id > (ids[place - 1] ?? 0));
  if (rising && ids.join(',') === text) return ids;
  throw new Refusal(400, 'The member list of the group state is not valid.');
}

/** After the header: u32 version, dialog, epoch, author; u64 time; then 0, hash, 0, members, 0, admins. */
function readState(bytes: Buffer): GroupState {
  const body = bytes.subarray(HEADER.length);
  // The fixed part takes 58 bytes: 24 of numbers, a 0, 32 of hash and a 0. A digit, a 0 and a
  // digit must follow at least, which makes 61.
  const separated = body.length > 60 && body[24] === 0 && body[57] === 0;
  if (
    !bytes.subarray(0, HEADER.length).equals(HEADER) ||
    !separated ||
    body.readUInt32BE(0) !== 1
  ) {
    throw new Refusal(400, 'The group state is not valid.');
  }
  const [members = '', admins = '', ...rest] = body.toString('latin1', 58).split('\0');
  // Called for its refusal; the member ids are not part of `GroupState`.
  readIds(members);
  if (rest.length > 0) throw new Refusal(400, 'The group state is not valid.');
  return {
    dialogId: body.readUInt32BE(4),
    epoch: body.readUInt32BE(8),
    changedBy: body.readUInt32BE(12),
    previousHash: body.subarray(25, 57),
    admins: readIds(admins),
  };
}

/** The link must be the next one, and signed by somebody whom the link before it names as admin. */
function requireNextLink(
  world: World,
  dialog: DialogRow,
  userId: number,
  bytes: Buffer,
): GroupState {
  const state = readState(bytes);
  const chain = world.table(statesTable).where(byDialog, dialog.id);
  const previous = chain.at(-1);
  const previousBytes = previous && fromBase64(previous.state);
  // A first link must carry 32 zero bytes; a later one carries the SHA-256 of its predecessor's
  // decoded bytes, not of the base64 text.
  const previousHash =
    previousBytes === undefined
      ? Buffer.alloc(32)
      : createHash('sha256').update(previousBytes).digest();
  if (state.dialogId !== dialog.id) throw new Refusal(400, 'This is the state of another group.');
  // With two links stored, epoch 3 is due. If two admins both build epoch 3, the later post finds
  // three links and gets 409; it must be built anew on the other's hash.
  if (state.epoch !== chain.length + 1 || !state.previousHash.equals(previousHash)) {
    throw new Refusal(409, 'The group state has changed in the meantime.');
  }
  // A first link is measured by its own admin list. From then on the previous link decides, so an
  // admin whom a link adds can sign from the following one.
  const { admins } = previousBytes === undefined ? state : readState(previousBytes);
  if (state.changedBy !== userId || !admins.includes(userId)) {
    throw new Refusal(403, 'Only an admin of this group can sign its state.');
  }
  return state;
}

async function publishState(call: Call): Promise<Response> {
  const body = await readBody<GroupStateEntry>(call);
  const userId = requireUserId(call);
  const world = call.get('world');
  // A first link names its own admins, so this roster check is what ties its author's standing to
  // something outside the posted bytes.
  const { dialog } = requireManager(world, idParam(call, 'id'), userId);
  const state = textField(body, 'state', 100_000);
  const signature = textField(body, 'signature');
  const bytes = fromBase64(state);
  const { epoch } = requireNextLink(world, dialog, userId, bytes);
  const { signingKey } = keysOf(world, userId);
  if (signingKey === null || !isSignedBy(importP256Key(signingKey), bytes, signature)) {
    throw new Refusal(403, 'The group state is not signed by your signing key.');
  }
  // No `await` stands between the check of the link and this write, so another post handled by
  // this process cannot take the same epoch in between.
  world.table(statesTable).set(`${dialog.id}:${epoch}`, { dialogId: dialog.id, state, signature });
  tellOfDialog(world, dialog.id, 'group.state_signed');
  return answer(call, { epoch });
}

function groupSecurity(world: World, dialog: DialogRow): GroupSecurity {
  // Spreading `false` adds nothing: `membershipChangedAt` is left out, not null, when the row has
  // no such time.
  return {
    level: dialog.securityLevel,
    isPublic: dialog.isPublic,
    joinPolicy: dialog.joinPolicy,
    ...(dialog.membershipChangedAt !== null && { membershipChangedAt: dialog.membershipChangedAt }),
    members: membersOf(world, dialog.id).map(({ userId, role }) => {
      const keys = keysOf(world, userId);
      return {
        id: userId,
        role,
        username: personOf(world, userId).username,
        displayName: displayNameOf(world, userId),
        keyVersion: keys.keyVersion,
        identityKey: keys.publicKey,
        signingKey: keys.signingKey,
        pqPublicKey: keys.pqPublicKey,
        ratchetReady: isReady(keys),
      };
    }),
  };
}

function requireGroup(call: Call): DialogRow {
  const { dialog } = requireMembership(call.get('world'), idParam(call, 'id'), requireUserId(call));
  if (dialog.type === 'group') return dialog;
  throw new Refusal(400, 'Only groups have a signed state.');
}

export function addGroupStateRoutes(api: Api): void {
  api.get('/api/e2ee/groups/:id/state', (call) =>
    answer(call, groupSecurity(call.get('world'), requireGroup(call))),
  );

  api.post('/api/e2ee/groups/:id/state', publishState);

  api.get('/api/e2ee/groups/:id/state-chain', (call) => {
    const chain = call.get('world').table(statesTable).where(byDialog, requireGroup(call).id);
    return answer<{ chain: GroupStateEntry[] }>(call, {
      chain: chain.map(({ state, signature }) => ({ state, signature })),
    });
  });
}

whenDialogDeleted((world, dialogId) => {
  world.table(statesTable).deleteWhere((state) => state.dialogId === dialogId);
});
