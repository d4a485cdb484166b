/*
 * Checks codes in both directions: what is encoded comes back the same, even folded and indented,
 * and the limits hold to the character. Broken codes are built by hand with the same Base64 and
 * JSON steps, so that one member at a time can be wrong.
 */
import { expect, test } from 'vitest';
import { base64Encode, utf8Encode } from '@/lib/bytes';
import {
  codeTypeOf,
  decodeDirectConnectCode,
  encodeDirectConnectCode,
  MAX_CODE,
  parseMeshInvite,
} from './codes';

/**
 * The letters outside Latin need the step through UTF-8, and the line ends must survive JSON.
 */
const offer = { type: 'offer', sdp: 'v=0\r\ns=سلام\r\n' } as const;
const invite = { room: 'a-room', node: 'a_node', link: '1' };
const codeOf = (value: unknown) => base64Encode(utf8Encode(JSON.stringify(value)));

test('a code brings its description back, whatever the way did to its lines', () => {
  const code = encodeDirectConnectCode(offer);
  // Breaks the code after every 20 characters and puts blanks around it, as mail or chat might.
  const folded = `\n ${code.replace(/.{20}/g, '$&\r\n')} `;
  expect(decodeDirectConnectCode(folded, 'offer')).toEqual(offer);
  expect(codeTypeOf(folded)).toBe('offer');
  expect(parseMeshInvite(code)).toBeNull();
  expect(parseMeshInvite(encodeDirectConnectCode(offer, invite))).toEqual(invite);
  expect(() => decodeDirectConnectCode(code, 'answer')).toThrow('Invalid Direct Connect code');
});

test('a description may have 256,000 characters', () => {
  // Padding counts the first two characters, so this is exactly 256,000 long and one more is
  // refused.
  const longest = { type: 'answer', sdp: 'v='.padEnd(256_000, 'x') };
  expect(codeTypeOf(encodeDirectConnectCode(longest))).toBe('answer');
  expect(() => encodeDirectConnectCode({ ...longest, sdp: `${longest.sdp}x` })).toThrow(
    'Invalid Direct Connect description',
  );
});

test.each([
  ['nothing', ' '],
  ['too much', 'A'.repeat(MAX_CODE + 1)],
  ['no Base64', 'Hello!'],
  ['broken UTF-8', btoa('{"v":2,"t":"offer","s":"v=\xff"}')],
  ['a list', codeOf([])],
  ['null', codeOf(null)],
  ['another version', codeOf({ v: 1, t: 'offer', s: 'v=0' })],
  ['another type', codeOf({ v: 2, t: 'rollback', s: 'v=0' })],
  ['no description', codeOf({ v: 2, t: 'offer', s: { v: 0 } })],
])('%s is no code', (_, code) => {
  // The same failure is an answer of null here, but an error when somebody asks for the invite.
  expect(codeTypeOf(code)).toBeNull();
  expect(() => parseMeshInvite(code)).toThrow();
});

test.each([
  [{ ...invite, room: 'a room' }],
  [{ ...invite, node: 'a.node' }],
  [{ ...invite, link: 'x'.repeat(129) }],
  [{ ...invite, link: 7 }],
  ['mesh'],
])('refuses the mesh invite %j', (m) => {
  // The description itself is valid, so the refusal comes from the mesh member. An id of 129
  // characters is one too long.
  expect(() => parseMeshInvite(codeOf({ v: 2, t: 'offer', s: 'v=0', m }))).toThrow(
    'Invalid mesh invite',
  );
});
