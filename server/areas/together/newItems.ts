/*
 * Checks a request for a new memory, agreement or conditional item and stores the row. createItem
 * first settles who is asking and whether the request was already carried out, then branches by
 * kind. The read and require helpers either return a usable value or throw a Refusal, and they run
 * before saveItem is called, so a refused request stores no item.
 */
import { randomUUID } from 'node:crypto';
import {
  type AgreementOption,
  type CreateTogetherRequest,
  memoryCategoryIds,
  type SealedTogetherPayload,
} from '../../../src/contract/together.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import {
  choiceField,
  filledField,
  futureField,
  idField,
  listField,
  numberField,
  timeField,
  uuidField,
} from '../../fields.ts';
import { Refusal, type Sent, textField } from '../../http.ts';
import {
  type DialogRow,
  memberIdsOf,
  peerIdOf,
  requireMayWrite,
  requireMembership,
} from '../../rows/conversations.ts';
import { requireMessage } from '../../rows/messages.ts';
import type { World } from '../../world.ts';
import { readRule } from './conditions.ts';
import { itemsOf, saveItem, type TogetherRow, togetherTable } from './items.ts';

const ANSWERING_TIME = 48 * 3_600_000;
const LONGEST_SEALED = 200_000;

/**
 * The conditional type is applied to each member of the union in turn. A plain keyof on the union
 * would give just the fields that all kinds have in common.
 */
type FieldOf<Request> = Request extends unknown ? keyof Request : never;
/** The fields of all three kinds. */
export type NewItemFields = Record<FieldOf<CreateTogetherRequest>, unknown>;
type Body = Sent<NewItemFields>;

function readSealed(value: unknown): SealedTogetherPayload {
  if (!isRecord(value)) throw new Refusal(400, 'The sealed content is missing.');
  const text = (name: string) => textField(value, name, LONGEST_SEALED);
  // Anything but a literal true counts as unencrypted and keeps the content alone; key fields sent
  // along are dropped. With true, every field below has to be read.
  if (value.encrypted !== true) return { encrypted: false, content: text('content') };
  return {
    encrypted: true,
    content: text('content'),
    iv: text('iv'),
    hmac: text('hmac'),
    pqEnvelope: text('pqEnvelope'),
    senderPublicKey: text('senderPublicKey'),
    peerPublicKey: text('peerPublicKey'),
    senderPqPublicKey: text('senderPqPublicKey'),
    peerPqPublicKey: text('peerPqPublicKey'),
  };
}

/**
 * Only an explicit null stands for an option without a time; a missing one is handed to timeField
 * like any other value.
 */
function readOptions(body: Body): AgreementOption[] {
  const options = listField(body, 'options', 12).map((option) => {
    if (!isRecord(option)) throw new Refusal(400, 'An option is not valid.');
    return {
      id: uuidField(option, 'id'),
      label: filledField(option, 'label', 160),
      cost: numberField(option, 'cost', 0, 1_000_000_000),
      at: option.at === null ? null : timeField(option, 'at'),
    };
  });
  // Answers refer to options by id, so the ids must differ: three options with two equal ids give
  // a set of 2 against a length of 3 and are refused.
  if (new Set(options.map(({ id }) => id)).size === options.length && options.length >= 2) {
    return options;
  }
  throw new Refusal(400, 'An agreement needs 2 to 12 different options.');
}

function readInvited(world: World, body: Body, dialog: DialogRow, creatorId: number): number[] {
  // The cast checks nothing. Values that are not numbers fail below, where includes compares them
  // strictly with the member ids.
  const invited = new Set(listField(body, 'memberIds', 1000) as number[]).add(creatorId);
  const members = memberIdsOf(world, dialog.id);
  const areMembers = [...invited].every((id) => members.includes(id));
  // The set has already merged duplicates and added the creator, so a size of 2 means at least one
  // other person. Creators who list just themselves are refused.
  if (areMembers && invited.size >= 2) return [...invited];
  throw new Refusal(400, 'Only members of this conversation can be invited.');
}

function requirePeer(world: World, dialog: DialogRow, userId: number): number {
  // Groups and channels give undefined here, as does a direct conversation in which no peer is
  // found.
  const peerId = dialog.type === 'direct' ? peerIdOf(world, dialog.id, userId) : undefined;
  if (peerId !== undefined) return peerId;
  throw new Refusal(400, 'This needs a conversation of two people.');
}

export function createItem(world: World, creatorId: number, body: Body): TogetherRow {
  const operationId = uuidField(body, 'operationId');
  const membership = requireMembership(world, idField(body, 'dialogId'), creatorId);
  const { dialog } = membership;
  // A client that repeats a request, for instance after a lost answer, gets the first item back
  // instead of a second one. This comes after the membership check but before requireMayWrite, so
  // a repeat still succeeds when writing is no longer allowed.
  const known = itemsOf(world, dialog.id).find(
    (item) => item.creatorId === creatorId && item.operationId === operationId,
  );
  if (known !== undefined) return known;
  requireMayWrite(world, membership);

  const kind = choiceField(body, 'kind', ['memory', 'agreement', 'conditional']);
  const createdAt = world.isoNow();
  const common = {
    id: randomUUID(),
    place: world.table(togetherTable).nextId(),
    status: 'pending' as const,
    dialogId: dialog.id,
    creatorId,
    createdAt,
    operationId,
  };
  if (kind === 'agreement') {
    if (dialog.type === 'channel') throw new Refusal(400, 'Channels have no agreements.');
    const wished = Date.parse(futureField(world, body, 'expiresAt'));
    // A wish can shorten the time but not stretch it: 72 hours ahead is stored as 48, 5 hours
    // ahead stays 5.
    const expiresAt = Math.min(wished, world.now() + ANSWERING_TIME);
    return saveItem(world, {
      ...common,
      kind,
      title: filledField(body, 'title', 160),
      currency: textField(body, 'currency', 20),
      options: readOptions(body),
      memberIds: readInvited(world, body, dialog, creatorId),
      membershipChangedAt: dialog.membershipChangedAt,
      expiresAt: new Date(expiresAt).toISOString(),
      answers: {},
      matches: [],
      hints: {},
    });
  }
  // Both remaining kinds need exactly one other person. A memory does not store the recipientId,
  // but the call still refuses groups and channels.
  const recipientId = requirePeer(world, dialog, creatorId);
  if (kind === 'conditional') {
    return saveItem(world, {
      ...common,
      kind,
      recipientId,
      rule: readRule(world, body.rule, creatorId, dialog.id),
      ciphertext: textField(body, 'ciphertext', LONGEST_SEALED),
      iv: textField(body, 'iv', 100),
      wrappedKey: readSealed(body.wrappedKey),
    });
  }
  const source = body.sourceMessageId;
  // A memory need not come from a message; null and a missing field both end up as null in the
  // row.
  if (source !== null && source !== undefined) {
    const { message } = requireMessage(world, idField(body, 'sourceMessageId'), creatorId);
    // Being able to read the message is not enough, it must belong to this very conversation.
    if (message.dialogId !== dialog.id) throw new Refusal(404, 'This message was not found.');
  }
  // Creating a memory counts as the creator's approval, given at the same moment as createdAt.
  return saveItem(world, {
    ...common,
    kind,
    category: choiceField(body, 'category', memoryCategoryIds),
    sourceMessageId: (source as number | undefined) ?? null,
    payload: readSealed(body.payload),
    approvals: [{ userId: creatorId, at: createdAt }],
    removals: [],
  });
}
