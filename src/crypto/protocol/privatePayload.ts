/*
 * Turns private messages and controls into the plaintext string that gets encrypted, and reads
 * such strings back. The string is a fixed prefix followed by JSON with short field names, and the
 * parsers map those names back to the longer ones of the exported types. Both directions run the
 * same checkText or checkControl, so a value that may be written may also be read. Decoding goes
 * from the prefix to JSON, then by `t` to one of two parsers; every failure there surfaces as
 * PrivateMessagePayloadError.
 */
import { text } from '@/i18n/text';
import { type TranslationValue, translate } from '@/i18n/translate';
import { utf8Encode } from '@/lib/bytes';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';

const PREFIX = 'OMP1:';
/**
 * Counted in UTF-16 units, as `length` gives them, so an emoji outside the basic plane takes two
 * of the 5000. MAX_PAYLOAD_BYTES counts UTF-8 bytes instead.
 */
const MAX_BODY_LENGTH = 5000;
const MAX_USERNAME_LENGTH = 128;
const MAX_EMOJI_LENGTH = 32;
const MAX_PAYLOAD_BYTES = 16_384;

export interface PrivateTextPayload {
  body: string;
  replyToMessageId?: number;
  /**
   * On reading, a name that was left out becomes null, so a parsed forward has the key in either
   * case.
   */
  forwardedFrom?: { id: number; senderUsername: string | null };
  /** Application data of the message, such as a card. */
  payload?: string;
}

interface PrivateReactionControl {
  kind: 'reaction';
  targetMessageId: number;
  emoji: string;
  active: boolean;
  at: number;
}

interface DeliveryTokenControl {
  kind: 'delivery-token';
  token: string;
}

/** An event that changes something instead of showing a message. */
export type PrivateControl = PrivateReactionControl | DeliveryTokenControl;

/**
 * `type` exists only in memory, where it tells the two shapes apart; the JSON carries `t` for
 * that.
 */
type PrivatePayload = ({ type: 'text' } & PrivateTextPayload) | ({ type: 'ctrl' } & PrivateControl);

/**
 * Looser than PrivateTextPayload: null counts as absent here, so callers can pass nullable values
 * without converting them first.
 */
interface PrivateTextInput {
  body: string;
  replyToMessageId?: number | null;
  forwardedFrom?: { id: number; senderUsername?: string | null } | null;
  payload?: string | null;
}

export class PrivateMessagePayloadError extends Error {
  override readonly name = 'PrivateMessagePayloadError';

  constructor(
    message: string = text('Private message payload is malformed'),
    values?: readonly TranslationValue[],
  ) {
    super(translate(message, values));
  }
}

/**
 * The `asserts` return type narrows the caller's values after the call, which the parsers depend
 * on for their `unknown` fields. Without a message, the undefined passed on selects the error's
 * default text.
 */
function requireThat(
  holds: boolean,
  message?: string,
  values?: readonly TranslationValue[],
): asserts holds {
  if (!holds) throw new PrivateMessagePayloadError(message, values);
}

/**
 * Tabs and line breaks count as control characters, so the value stays on one line. The empty
 * string fails too, which means a name that is absent has to be null and not ''.
 */
function isPlainLine(value: string, maxLength: number): boolean {
  const isControl = (char: string) => char < ' ' || char === '\u007f';
  return value.length >= 1 && value.length <= maxLength && ![...value].some(isControl);
}

/**
 * Takes `unknown` because the parsers pass on identifiers that they have only cast to number; this
 * is where a string such as "12" or a missing value gets caught.
 */
function checkId(id: unknown, field: 'reply' | 'forward' | 'reaction target'): void {
  requireThat(isPositiveId(id), text('Private {0} identifier is invalid'), [field]);
}

function checkText({ body, replyToMessageId, forwardedFrom, payload }: PrivateTextInput): void {
  requireThat(
    body.length >= 1 && body.length <= MAX_BODY_LENGTH,
    text('Private message body has an invalid length'),
  );
  // Compares with null instead of testing truthiness, so that an identifier of 0 is checked and
  // refused, not mistaken for "no reply".
  if (replyToMessageId != null) checkId(replyToMessageId, 'reply');
  if (forwardedFrom != null) {
    checkId(forwardedFrom.id, 'forward');
    requireThat(
      forwardedFrom.senderUsername == null ||
        isPlainLine(forwardedFrom.senderUsername, MAX_USERNAME_LENGTH),
      text('Private forward attribution is invalid'),
    );
  }
  requireThat(
    payload == null || utf8Encode(payload).length <= MAX_PAYLOAD_BYTES,
    text('Private application payload is too large'),
  );
}

function checkControl(control: PrivateControl): void {
  if (control.kind === 'reaction') {
    checkId(control.targetMessageId, 'reaction target');
    requireThat(
      isPlainLine(control.emoji, MAX_EMOJI_LENGTH),
      text('Private reaction emoji is invalid'),
    );
    requireThat(
      Number.isSafeInteger(control.at) && control.at >= 0,
      text('Private control timestamp is invalid'),
    );
  } else {
    // 44 characters is the length of 32 bytes in padded Base64. The pattern allows `=` only at the
    // end.
    requireThat(
      control.token.length === 44 && /^[A-Za-z0-9+/]+={0,2}$/.test(control.token),
      text('Private delivery token is invalid'),
    );
  }
}

export function encodePrivateTextPayload(message: PrivateTextInput): string {
  checkText(message);
  const { body, replyToMessageId, forwardedFrom, payload } = message;
  // JSON.stringify drops keys whose value is undefined. Turning null into undefined therefore
  // leaves absent fields out of the text altogether, while an empty `payload` string is kept.
  return (
    PREFIX +
    JSON.stringify({
      v: 1,
      t: 'text',
      body,
      reply: replyToMessageId ?? undefined,
      forward: forwardedFrom
        ? { id: forwardedFrom.id, senderUsername: forwardedFrom.senderUsername ?? undefined }
        : undefined,
      payload: payload ?? undefined,
    })
  );
}

/**
 * Both kinds are written field by field, so extra properties on the object passed in never reach
 * the text. That matters because the parser refuses unknown fields.
 */
export function encodePrivateControlPayload(control: PrivateControl): string {
  checkControl(control);
  return (
    PREFIX +
    JSON.stringify(
      control.kind === 'reaction'
        ? {
            v: 1,
            t: 'ctrl',
            k: 'reaction',
            target: control.targetMessageId,
            emoji: control.emoji,
            active: control.active,
            at: control.at,
          }
        : { v: 1, t: 'ctrl', k: 'delivery-token', token: control.token },
    )
  );
}

/**
 * One unknown key fails the whole payload; it is not skipped. Adding a field to the format thus
 * makes existing readers reject the message unless their lists know it. Missing keys pass here and
 * are left to the type checks.
 */
function checkFields(
  value: Record<string, unknown>,
  known: readonly string[],
  message: string,
): void {
  requireThat(
    Object.keys(value).every((key) => known.includes(key)),
    message,
  );
}

function parsePrivateTextPayload(value: Record<string, unknown>): PrivateTextPayload {
  const fields = ['v', 't', 'body', 'reply', 'forward', 'payload'];
  checkFields(value, fields, text('Private message payload has unknown fields'));
  const { t, body, reply, forward, payload } = value;
  // Also catches every `t` that is neither 'text' nor 'ctrl', since decodePrivatePayload sends all
  // of those here.
  requireThat(t === 'text' && typeof body === 'string');
  const parsed: PrivateTextPayload = { body };
  // The type of a wrong identifier is as wrong as its value: checkText finds both.
  if (reply != null) parsed.replyToMessageId = reply as number;
  if (forward != null) {
    requireThat(isRecord(forward));
    const forwardFields = text('Private forward payload has unknown fields');
    checkFields(forward, ['id', 'senderUsername'], forwardFields);
    // The default replaces only undefined; an explicit null passes through as null, so both
    // spellings give the same result.
    const { id, senderUsername = null } = forward;
    requireThat(
      typeof id === 'number' && (senderUsername === null || typeof senderUsername === 'string'),
    );
    parsed.forwardedFrom = { id, senderUsername };
  }
  if (payload != null) {
    requireThat(typeof payload === 'string');
    parsed.payload = payload;
  }
  checkText(parsed);
  return parsed;
}

function parsePrivateControlPayload(value: Record<string, unknown>): PrivateControl {
  const unknownFields = text('Private control payload has unknown fields');
  let control: PrivateControl;
  if (value.k === 'reaction') {
    checkFields(value, ['v', 't', 'k', 'target', 'emoji', 'active', 'at'], unknownFields);
    const { target, emoji, active, at } = value;
    requireThat(typeof emoji === 'string' && typeof active === 'boolean');
    // `target` and `at` are cast without a look at their type. checkControl below tests both with
    // checks that fail for anything but a fitting number.
    control = {
      kind: 'reaction',
      targetMessageId: target as number,
      emoji,
      active,
      at: at as number,
    };
  } else if (value.k === 'delivery-token') {
    checkFields(value, ['v', 't', 'k', 'token'], unknownFields);
    requireThat(typeof value.token === 'string');
    control = { kind: 'delivery-token', token: value.token };
  } else {
    throw new PrivateMessagePayloadError(text('Unknown private control kind'));
  }
  checkControl(control);
  return control;
}

/** What the plaintext of a message holds; null for a bare text of older versions, which is shown as it is. */
export function decodePrivatePayload(plaintext: string): PrivatePayload | null {
  // Null means "not in this format", whereas text that has the prefix but is broken throws.
  // Callers must keep the two outcomes apart.
  if (!plaintext.startsWith(PREFIX)) return null;
  let value: unknown;
  try {
    value = JSON.parse(plaintext.slice(PREFIX.length));
  } catch {
    throw new PrivateMessagePayloadError();
  }
  requireThat(isRecord(value) && value.v === 1);
  return value.t === 'ctrl'
    ? { type: 'ctrl', ...parsePrivateControlPayload(value) }
    : { type: 'text', ...parsePrivateTextPayload(value) };
}

/**
 * For callers that can only show messages: a control throws here, so it cannot be displayed as
 * text by mistake. Null has the same meaning as in decodePrivatePayload.
 */
export function decodePrivateTextPayload(plaintext: string): PrivateTextPayload | null {
  const decoded = decodePrivatePayload(plaintext);
  if (decoded === null) return null;
  if (decoded.type === 'ctrl') {
    throw new PrivateMessagePayloadError(text('Private control payload reached the text path'));
  }
  // Removes the discriminator, so that the result has just the fields of PrivateTextPayload.
  const { type: _, ...message } = decoded;
  return message;
}
