/*
 * Feeds hand-written messages to the payload parser, the frame ratio and the media descriptor. The
 * descriptor tests put public fields beside a sealed text that contradicts them, so that the
 * result shows which of the two was read.
 */
import { expect, test } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import { emptyResult } from '@/messaging/decrypt/displayResult';
import { testMessage } from '@/testing/messages';
import { describeMedia } from './mediaDescriptor';
import { frameRatio, parseMediaPayload } from './mediaPayload';

// Null stands for text that is no JSON object, an empty object for one with no usable part. 1e999
// parses to Infinity, and a width that fails takes its height with it.
test.each([
  ['{"w":', null],
  ['[1]', null],
  ['{"w":1080,"h":0,"dur":-1,"wf":"loud"}', {}],
  ['{"w":1e999,"h":4,"spoiler":"yes","exp":{"k":"video"}}', {}],
  [
    '{"w":3,"h":4,"dur":2.5,"wf":[7,900,-4,"x",null]}',
    { w: 3, h: 4, dur: 2.5, wf: [7, 100, 0, 0, 0] },
  ],
  ['{"exp":{"k":"sticker","n":7,"a":1},"spoiler":true}', { exp: { k: 'sticker' }, spoiler: true }],
])('of the payload %s only what can be used is used', (payload, expected) => {
  expect(parseMediaPayload(testMessage({ payload }))).toEqual(expected);
});

// 1080 / 1920 is 0.5625 and stays; 1 / 9999 is raised to 0.4.
test('no frame is higher than two and a half of its widths', () => {
  expect([frameRatio({ w: 1080, h: 1920 }, 1), frameRatio({ w: 1, h: 9999 }, 1)]).toEqual([
    9 / 16,
    1 / 2.5,
  ]);
});

const keys = { k: btoa('k'.repeat(32)), iv: btoa('i'.repeat(12)), cap: 'the sea' };
const meta = { mime: 'image/jpeg', name: 'beach.jpg', size: 5, media: { w: 4, h: 3 } };
const beside: Partial<ChatMessage> = {
  type: 'image',
  content: 'sealed',
  fileName: 'by the server.exe',
  payload: '{"w":9,"h":9}',
};

// The first version seals no metadata, so its size comes from the public 9 by 9 while its caption
// still comes from the sealed text. A payload that cannot be parsed falls back to nothing public.
test.each<[string, Partial<ChatMessage>, string, object]>([
  [
    'a sealed one',
    {},
    JSON.stringify({ v: 2, ...keys, meta }),
    { fileName: 'beach.jpg', caption: 'the sea', payload: { w: 4, h: 3 }, state: 'ready' },
  ],
  [
    'one of the first version',
    {},
    JSON.stringify({ v: 1, ...keys }),
    { caption: 'the sea', payload: { w: 9, h: 9 }, state: 'public' },
  ],
  [
    'a malformed one',
    {},
    '{"v":2}',
    { fileName: null, caption: '', payload: null, state: 'error' },
  ],
])('%s is described by what its sender has sealed', (_, fields, text, expected) => {
  const message = testMessage({ ...beside, e2eeEncrypted: true, e2eeProtocol: 'OMR1', ...fields });
  expect(describeMedia(message, { text, state: 'ok', privatePayload: null })).toMatchObject(
    expected,
  );
  // Without a key the public name must not show through, though it is there in the message.
  expect(describeMedia(message, emptyResult('awaiting-key'))).toMatchObject({
    fileName: null,
    state: 'locked',
  });
});

// A message that is not encrypted has nothing to decrypt, so a failed reading marks it as forged
// and its text is dropped.
test('a plain file that does not belong here says nothing in its sender’s name', () => {
  const message = testMessage({ ...beside, content: 'Pay here' });
  expect(describeMedia(message, emptyResult('plain'))).toMatchObject({ caption: 'Pay here' });
  expect(describeMedia(message, emptyResult('failed'))).toMatchObject({
    caption: '',
    state: 'error',
  });
});
