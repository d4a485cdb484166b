/*
 * Defines the one byte form of a group's membership record and the rules by which records follow
 * each other. Encoding checks and normalises a state; decoding reads the fields at fixed offsets,
 * builds a state and accepts it only if encoding it again gives the same bytes. The hash of that
 * encoding becomes `prev` of the next state, which makes the records a chain. Checking a
 * transition covers the group, the epoch, the hash and the right of `changedBy` to make the
 * change; signatures are not verified in this code.
 */
import { isTimestamp, isUint32, uint32Bytes, uint64Bytes } from '@/crypto/protocol/signatures';
import { text } from '@/i18n/text';
import {
  type Bytes,
  base64Decode,
  base64DecodeExactly,
  base64Encode,
  concatBytes,
  constantTimeEqual,
  sha256,
  utf8DecodeStrict,
  utf8Encode,
} from '@/lib/bytes';
import { CodedError } from '@/lib/codedError';
import { isRecord } from '@/lib/isRecord';

/** Who belongs to a group, as one of its admins signs it. */
export interface GroupMembershipState {
  v: 1;
  dialogId: number;
  /** 1 for the first state, then one more with each. */
  epoch: number;
  members: number[];
  admins: number[];
  /** Hash of the state before this one. */
  prev: string;
  changedBy: number;
  at: number;
}

/** The signed membership record of a group is missing, wrong or cannot be checked. */
export class GroupStateError extends CodedError {
  override readonly name = 'GroupStateError';
}

const HASH_BYTES = 32;
/** What the first state has in the place of a hash. */
export const GENESIS_PREV = base64Encode(new Uint8Array(HASH_BYTES));

/**
 * Applies to each list on its own, and before duplicates are dropped.
 */
const MAX_IDS = 2048;
/**
 * Counts Base64 characters. The largest state fits: two lists of 2048 ids with 10 digits take
 * 22,527 bytes each with commas, which with the separator and the 80 bytes in front makes 45,135
 * bytes, or 60,180 characters.
 */
const MAX_TEXT_LENGTH = 65_536;
const LABEL = utf8Encode('osmire/ogst1/state/v1');
const SEPARATOR = Uint8Array.of(0);
/**
 * The label has 21 bytes and a zero byte follows it, so the numbers begin at 22.
 */
const NUMBERS_OFFSET = LABEL.length + SEPARATOR.length;
/**
 * Four 32-bit numbers and one 64-bit timestamp are 24 bytes, and a separator makes 25, so the hash
 * begins at 47.
 */
const PREV_OFFSET = NUMBERS_OFFSET + 25;
/**
 * The 32 bytes of the hash and a separator put the lists at 80. These offsets must move together
 * with the order in `encodeGroupState`.
 */
const LISTS_OFFSET = PREV_OFFSET + HASH_BYTES + 1;
/**
 * Refuses an empty list and leading zeros, so `5,12` passes and `05,12` does not. A lone 0 gets
 * through here and is refused later by `normalizeGroupIdList`.
 */
const ID_LIST = /^(0|[1-9]\d*)(,(0|[1-9]\d*))*$/;

const badField = (message: string) => new GroupStateError(message, 'GROUP_STATE_BAD_FIELD');

/** Unique and ascending, as the signed bytes have them. */
export function normalizeGroupIdList(value: unknown, name: 'members' | 'admins'): number[] {
  if (!Array.isArray(value)) throw badField(`Group ${name} is malformed`);
  if (value.length > MAX_IDS) {
    throw new GroupStateError(`Group ${name} is too large`, 'GROUP_STATE_TOO_LARGE');
  }
  if (!value.every((id): id is number => isUint32(id) && id > 0)) {
    throw badField(`Group ${name} contains an invalid id`);
  }
  // `[12, 5, 12]` becomes `[5, 12]`. The comparison by number matters, because the default sort
  // compares texts and would put 12 before 5. The input array is left as it was.
  return [...new Set(value)].sort((a, b) => a - b);
}

/** The one encoding of a state, which is signed and hashed. */
export function encodeGroupState(state: GroupMembershipState): Bytes {
  const { v, dialogId, epoch, changedBy, at } = state;
  if (v !== 1) throw unsupportedVersion();
  const members = normalizeGroupIdList(state.members, 'members');
  const admins = normalizeGroupIdList(state.admins, 'admins');
  if (members.length === 0) {
    throw new GroupStateError('A group state has no members', 'GROUP_STATE_EMPTY');
  }
  // Both lists are already normalised here, and the encoding below writes these forms, not the
  // caller's arrays. Two states that differ only in the order or repetition of ids therefore have
  // the same bytes and the same hash.
  const memberIds = new Set(members);
  if (!admins.every((id) => memberIds.has(id))) {
    throw new GroupStateError('An admin is not a member', 'GROUP_STATE_ADMIN_NOT_MEMBER');
  }
  if (admins.length === 0) {
    throw new GroupStateError('A group state has no admins', 'GROUP_STATE_NO_ADMINS');
  }
  const prev = base64DecodeExactly(state.prev, HASH_BYTES);
  if (prev === null) {
    throw new GroupStateError('Previous state hash is malformed', 'GROUP_STATE_BAD_PREV');
  }
  // The names become part of the message: the first check that fails is reported, for example as
  // `Group epoch is out of range`.
  const outOfRange = Object.entries({
    dialogId: isUint32(dialogId),
    epoch: isUint32(epoch),
    changedBy: isUint32(changedBy),
    timestamp: isTimestamp(at),
  }).find(([, valid]) => !valid);
  if (outOfRange !== undefined) throw badField(`Group ${outOfRange[0]} is out of range`);
  return concatBytes(
    LABEL,
    SEPARATOR,
    uint32Bytes(v, dialogId, epoch, changedBy),
    uint64Bytes(at),
    SEPARATOR,
    prev,
    SEPARATOR,
    utf8Encode(members.join(',')),
    SEPARATOR,
    utf8Encode(admins.join(',')),
  );
}

function unsupportedVersion(): GroupStateError {
  return new GroupStateError('Unsupported group state version', 'GROUP_STATE_BAD_VERSION');
}

const malformed = (message: string) => new GroupStateError(message, 'GROUP_STATE_MALFORMED');

/**
 * A new field has to be added here, or parsing refuses it, and to `encodeGroupState`, or neither
 * signature nor hash covers it.
 */
const stateFields = ['v', 'dialogId', 'epoch', 'members', 'admins', 'prev', 'changedBy', 'at'];

export function parseGroupState(value: unknown): GroupMembershipState {
  if (!isRecord(value)) throw malformed('Group state is malformed');
  if (Object.keys(value).some((key) => !stateFields.includes(key))) {
    throw malformed('Group state has unknown fields');
  }
  if (value.v !== 1) throw unsupportedVersion();
  if (typeof value.prev !== 'string') {
    throw new GroupStateError('Previous state hash is missing', 'GROUP_STATE_BAD_PREV');
  }
  // `Number` lets numeric text through and turns an absent field into NaN, which is left to the
  // range checks of the encoding. The lists come back sorted and without duplicates, so the result
  // can differ from the input.
  const state: GroupMembershipState = {
    v: 1,
    dialogId: Number(value.dialogId),
    epoch: Number(value.epoch),
    members: normalizeGroupIdList(value.members, 'members'),
    admins: normalizeGroupIdList(value.admins, 'admins'),
    prev: value.prev,
    changedBy: Number(value.changedBy),
    at: Number(value.at),
  };
  // Called for its checks alone: at least one member and one admin, admins who are members, a hash
  // of 32 bytes and numbers in range.
  encodeGroupState(state);
  return state;
}

function readIdLists(bytes: Bytes): number[][] {
  // The bytes of `5,12`, a zero byte and `5` give `[[5, 12], [5]]`. A further zero byte would make
  // a third list, which is refused.
  const lists = utf8DecodeStrict(bytes).split('\0');
  if (lists.length !== 2 || !lists.every((list) => ID_LIST.test(list))) {
    throw new TypeError('Not two lists of ids');
  }
  return lists.map((list) => list.split(',').map(Number));
}

function readState(encoded: string): GroupMembershipState {
  if (encoded.length > MAX_TEXT_LENGTH) throw new RangeError('The state is too long');
  const bytes = base64Decode(encoded);
  // The view covers the whole underlying buffer, so the offsets hold only while `base64Decode`
  // returns an array that starts at the beginning of its buffer.
  const view = new DataView(bytes.buffer);
  const [members, admins] = readIdLists(bytes.subarray(LISTS_OFFSET));
  // `DataView` reads big-endian unless told otherwise and throws past the end, so a payload cut
  // short ends as malformed. The label and separators are not read at all; the comparison with the
  // new encoding covers them.
  const state = parseGroupState({
    v: view.getUint32(NUMBERS_OFFSET),
    dialogId: view.getUint32(NUMBERS_OFFSET + 4),
    epoch: view.getUint32(NUMBERS_OFFSET + 8),
    changedBy: view.getUint32(NUMBERS_OFFSET + 12),
    at: Number(view.getBigUint64(NUMBERS_OFFSET + 16)),
    prev: base64Encode(bytes.subarray(PREV_OFFSET, PREV_OFFSET + HASH_BYTES)),
    members,
    admins,
  });
  // Two encodings of one state would have two hashes.
  if (!constantTimeEqual(encodeGroupState(state), bytes)) throw new TypeError('Not canonical');
  return state;
}

export function decodeGroupState(encoded: unknown): GroupMembershipState {
  try {
    // Whatever `readState` throws, an unsupported version included, comes out as the one malformed
    // error below, as does a value that is no string.
    if (typeof encoded === 'string') return readState(encoded);
  } catch {
    // Whatever is wrong with it, it is no group state.
  }
  throw malformed(text('Group state payload is malformed'));
}

export async function groupStateHash(state: GroupMembershipState): Promise<string> {
  return base64Encode(await sha256(encodeGroupState(state)));
}

/** What this device last found to be signed. A server cannot take it back by showing less. */
export interface SeenMembership {
  epoch: number;
  hash: string;
  members: number[];
}

/**
 * The member array is handed on, not copied, so it is shared with the state.
 */
export async function seenMembershipOf(state: GroupMembershipState): Promise<SeenMembership> {
  const { epoch, members } = state;
  return { epoch, members, hash: await groupStateHash(state) };
}

/** What stands before the first list of a group: whom its founder has chosen. The list names nobody else. */
export const chosenMembership = (members: number[]): SeenMembership => ({
  epoch: 0,
  hash: GENESIS_PREV,
  members,
});

/** Whether `next` may follow `previous`, or begin a history when there is none. */
export async function checkGroupStateTransition(
  previous: GroupMembershipState | null | undefined,
  next: GroupMembershipState,
): Promise<void> {
  if (!previous) {
    if (next.epoch !== 1) {
      throw new GroupStateError(text('A group must begin at epoch 1'), 'GROUP_STATE_BAD_EPOCH');
    }
    if (next.prev !== GENESIS_PREV) {
      throw new GroupStateError(text('A genesis state must not chain'), 'GROUP_STATE_BAD_PREV');
    }
    // With no earlier state to grant the right, the founder has to be among the admins that the
    // first state itself names.
    if (!next.admins.includes(next.changedBy)) {
      throw new GroupStateError(
        text('The group creator is not an admin of it'),
        'GROUP_STATE_UNAUTHORISED',
      );
    }
    return;
  }
  if (next.dialogId !== previous.dialogId) throw wrongGroup();
  // After epoch 4 only 5 is accepted, so a repeated or older state fails as well as one that skips
  // ahead. This comes before the hash check, so that a gap is reported as a gap.
  if (next.epoch !== previous.epoch + 1) {
    throw new GroupStateError(
      text('The group membership history has a gap'),
      'GROUP_STATE_BAD_EPOCH',
    );
  }
  if (next.prev !== (await groupStateHash(previous))) throw brokenChain();
  // The admins before the change decide, not those after it. An admin may thus remove themselves,
  // while someone whom this state makes an admin cannot have authorised it.
  if (!previous.admins.includes(next.changedBy)) {
    throw new GroupStateError(
      text('This membership change was not authorised by a group admin'),
      'GROUP_STATE_UNAUTHORISED',
    );
  }
}

export function wrongGroup(): GroupStateError {
  return new GroupStateError(
    text('This membership record belongs to another conversation'),
    'GROUP_STATE_WRONG_GROUP',
  );
}

export function brokenChain(): GroupStateError {
  return new GroupStateError(
    text('The group membership history does not follow on'),
    'GROUP_STATE_BROKEN_CHAIN',
  );
}
