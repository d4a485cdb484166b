/*
 * Pins down how the two parsers differ. Link frames are rebuilt from the members they know, and a
 * doubtful time gives way to the present one; mesh frames are passed on whole or refused.
 */
import { expect, test, vi } from 'vitest';
import { parseLinkFrame, parseMeshFrame } from './frames';

const at = Date.UTC(2026, 4);
const now = Date.UTC(2027, 0);
// The clock stands eight months after `at`, which shows whether a parser took the frame's own time
// or fell back to the present.
vi.spyOn(Date, 'now').mockReturnValue(now);

const message = { type: 'message', id: 'a b', text: 'Hi', at };
const mesh = { type: 'mesh-message', room: 'r', sender: 's', id: 'i', text: 'Hi', at, ttl: 0 };

// Pairs of what is sent and what is read. The time 0 lies before the year 2000 and `at + 0.5` is
// no integer, so both become `now`.
test.each([
  [{ ...message, more: 1 }, message],
  [
    { text: 'Hi', at },
    { ...message, id: '' },
  ],
  [
    { type: 'ack', id: 'a' },
    { type: 'ack', id: 'a' },
  ],
  [
    { type: 'ping', nonce: 'n', at: String(at) },
    { type: 'ping', nonce: 'n', at },
  ],
  [
    { type: 'pong', nonce: 'n', at: 0 },
    { type: 'pong', nonce: 'n', at: now },
  ],
  [
    { type: 'hello', version: 2, at: at + 0.5 },
    { type: 'hello', version: 3, at: now },
  ],
])('reads %j', (sent, read) => {
  expect(parseLinkFrame(JSON.stringify(sent))).toEqual(read);
});

// 5001 and 129 are one past the limits for text and id. The padded frame has sound members and
// fails by its length alone.
test.each([
  ['', 'no JSON', 'null', '[]', '7', '{}'],
  [
    { ...message, text: '' },
    { ...message, text: 'x'.repeat(5001) },
    { ...message, text: ['Hi'] },
  ],
  [
    { ...message, id: '' },
    { ...message, id: 'x'.repeat(129) },
    { ...message, id: 'a\tb' },
  ],
  [
    { type: 'hello', version: 4 },
    { type: 'ping' },
    { type: 'ack', id: 1 },
    { type: null, text: 'Hi' },
  ],
  [{ ...message, padding: 'x'.repeat(65_536) }],
])('ignores what is no frame', (...frames) => {
  for (const frame of frames) {
    expect(parseLinkFrame(typeof frame === 'string' ? frame : JSON.stringify(frame))).toBeNull();
  }
});

test('a mesh message goes on with members from newer devices, but only when all it needs is sound', () => {
  const parse = (frame: object) => parseMeshFrame(JSON.stringify(frame));
  expect(parse({ ...mesh, more: 1 })).toEqual({ ...mesh, more: 1 });
  // Each is laid over a sound frame, so one member decides. A time in a string fails here, though
  // a link frame would have it converted.
  const faults = [
    { ttl: 17 },
    { ttl: -1 },
    { ttl: 1.5 },
    { at: 0 },
    { at: String(at) },
    { sender: 'a.b' },
    { id: '' },
    { room: null },
    { text: '' },
    { type: 'message' },
  ];
  for (const fault of faults) expect(parse({ ...mesh, ...fault })).toBeNull();
});
