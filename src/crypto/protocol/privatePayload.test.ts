/*
 * Pins down the text form of private message payloads: the prefix OMP1: followed by JSON, for
 * texts and for controls. Encoders are compared with the exact string, so the order of the fields
 * counts as well as their values. The helpers build well-formed payloads, and each refusal test
 * changes one thing in them. Texts without the prefix are no payload and give null, while anything
 * broken after the prefix throws.
 */
import { expect, test } from 'vitest';
import {
  decodePrivatePayload,
  decodePrivateTextPayload,
  encodePrivateControlPayload,
  encodePrivateTextPayload,
  PrivateMessagePayloadError,
} from './privatePayload';

/**
 * 32 characters become 44 of base64, the last of them one '=' of padding. The refusals below
 * shorten it, pad it once too often or bring in a character of the URL alphabet.
 */
const TOKEN = btoa('0123456789abcdef0123456789abcdef');
/**
 * The given fields are spread last: a known name replaces its default in the same place, and a new
 * name is added at the end.
 */
const textWith = (fields: object) =>
  `OMP1:${JSON.stringify({ v: 1, t: 'text', body: 'hi', ...fields })}`;
const reactionWith = (fields: object) =>
  `OMP1:${JSON.stringify({ v: 1, t: 'ctrl', k: 'reaction', target: 7, emoji: '👍', active: true, at: 5, ...fields })}`;
const tokenOf = (token: unknown) =>
  `OMP1:${JSON.stringify({ v: 1, t: 'ctrl', k: 'delivery-token', token })}`;

test('writes texts and controls in the one form that every client reads', () => {
  expect(
    encodePrivateTextPayload({
      body: 'see you',
      replyToMessageId: 4,
      forwardedFrom: { id: 9, senderUsername: null },
      payload: '{"card":1}',
    }),
  ).toBe(
    'OMP1:{"v":1,"t":"text","body":"see you","reply":4,"forward":{"id":9},"payload":"{\\"card\\":1}"}',
  );
  // A null reply is left out of the text altogether, just as the null user name was above.
  expect(encodePrivateTextPayload({ body: 'hi', replyToMessageId: null })).toBe(textWith({}));
  expect(
    encodePrivateControlPayload({
      kind: 'reaction',
      targetMessageId: 7,
      emoji: '👍',
      active: true,
      at: 5,
    }),
  ).toBe(reactionWith({}));
  expect(encodePrivateControlPayload({ kind: 'delivery-token', token: TOKEN })).toBe(
    tokenOf(TOKEN),
  );
});

test('reads what it writes, and leaves texts of older versions alone', () => {
  const message = {
    body: 'see you',
    replyToMessageId: 4,
    forwardedFrom: { id: 9, senderUsername: 'nima' },
    payload: '{}',
  };
  expect(decodePrivateTextPayload(encodePrivateTextPayload(message))).toEqual(message);
  // Reading fills in what writing left out: a forward without a name gets a null senderUsername,
  // and a null reply counts as none.
  expect(decodePrivatePayload(textWith({ reply: null, forward: { id: 3 } }))).toEqual({
    type: 'text',
    body: 'hi',
    forwardedFrom: { id: 3, senderUsername: null },
  });
  expect(decodePrivatePayload(tokenOf(TOKEN))).toEqual({
    type: 'ctrl',
    kind: 'delivery-token',
    token: TOKEN,
  });
  expect(decodePrivatePayload('OMP is a prefix')).toBeNull();
});

// Pairs a payload with the message it must raise. The sizes lie just past their limits: 5001
// characters of body, and 8193 times 'é', which is 16386 bytes in UTF-8.
test.each([
  ['OMP1:{', 'Private message payload is malformed'],
  ['OMP1:[]', 'Private message payload is malformed'],
  [textWith({ v: 2 }), 'Private message payload is malformed'],
  [textWith({ t: 'note' }), 'Private message payload is malformed'],
  [textWith({ meta: 1 }), 'Private message payload has unknown fields'],
  [textWith({ body: '' }), 'Private message body has an invalid length'],
  [textWith({ body: 'x'.repeat(5001) }), 'Private message body has an invalid length'],
  [textWith({ reply: '4' }), 'Private reply identifier is invalid'],
  [textWith({ forward: { id: 0 } }), 'Private forward identifier is invalid'],
  [textWith({ forward: { id: 1, name: 'x' } }), 'Private forward payload has unknown fields'],
  [
    textWith({ forward: { id: 1, senderUsername: 'a\nb' } }),
    'Private forward attribution is invalid',
  ],
  [textWith({ payload: 'é'.repeat(8193) }), 'Private application payload is too large'],
  [reactionWith({ by: 3 }), 'Private control payload has unknown fields'],
  [reactionWith({ target: 1.5 }), 'Private reaction target identifier is invalid'],
  [reactionWith({ emoji: 'x'.repeat(33) }), 'Private reaction emoji is invalid'],
  [reactionWith({ at: -1 }), 'Private control timestamp is invalid'],
  [tokenOf(TOKEN.slice(1)), 'Private delivery token is invalid'],
  [tokenOf(`${TOKEN}=`), 'Private delivery token is invalid'],
  [tokenOf(TOKEN.replace('M', '_')), 'Private delivery token is invalid'],
  [reactionWith({ k: 'typing' }), 'Unknown private control kind'],
])('refuses %s', (payload, message) => {
  // Given an error object, toThrow wants the whole message to be equal; a plain string would only
  // have to occur in it.
  expect(() => decodePrivatePayload(payload)).toThrow(new PrivateMessagePayloadError(message));
});

test('accepts the longest body and payload, and keeps controls out of the text path', () => {
  // The other side of the limits above: 5000 characters, and 8192 times 'é', or 16384 bytes, still
  // pass in both directions.
  const largest = { body: 'x'.repeat(5000), payload: 'é'.repeat(8192) };
  expect(decodePrivateTextPayload(encodePrivateTextPayload(largest))).toEqual(largest);
  expect(() => encodePrivateTextPayload({ body: '' })).toThrow(PrivateMessagePayloadError);
  // This reaction is valid, and decodePrivatePayload would read it; only the decoder for texts
  // refuses it.
  expect(() => decodePrivateTextPayload(reactionWith({}))).toThrow(
    'Private control payload reached the text path',
  );
});
