/*
 * Plays calls between two registered people, switching the acting person with `actAs` before each
 * side seals or opens. The tests cover the session begun by an offer, clocks that are wrong,
 * forged senders and the older form. A table at the end tries the limits of `validateCallSignal`
 * on plain objects, without any encryption. The people and their dialog are made once and shared,
 * so keys that one test has made known stay known to the next.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { getE2eeStatus } from '@/crypto/keyServer';
import { createTestDialog } from '@/testing/conversations';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { enterFreshWorld } from '@/testing/world';
import { openCallSessionOffer, sealCallSessionOffer } from './callSession';
import { type CallSignalContent, validateCallSignal } from './callSignal';
import { openLegacyCallSignal, sealLegacyCallSignal } from './legacySignal';
import { openCallSignalV2, sealCallSignalV2 } from './sessionSignal';

const HOUR = 3_600_000;
const callId = 'call-0001';
const description = { type: 'offer' as const, sdp: 'v=0 and some more of it' };

let ada: Person;
let bea: Person;
let dialogId: number;

beforeAll(async () => {
  enterFreshWorld();
  [ada, bea] = [await registerPerson(), await registerPerson()];
  dialogId = await createTestDialog(ada.userId, bea.userId);
});
// A test that fails while the clock is faked would otherwise hand its false time to the next one.
beforeEach(() => vi.useRealTimers());

const keysOf = ({ publicIdentity }: Person) => ({
  publicKey: publicIdentity.p256,
  pqPublicKey: publicIdentity.mlKem,
});
/**
 * A function, because `dialogId` has no value until `beforeAll` has run.
 */
const offer = (): CallSignalContent => ({
  kind: 'offer',
  dialogId,
  callType: 'audio',
  description,
});
const mute = (): CallSignalContent => ({
  kind: 'media_state',
  dialogId,
  callId,
  audioMuted: true,
  videoMuted: false,
});

/**
 * Leaves Bea as the acting person, so a test that goes on as Ada has to switch first.
 */
async function beginSession() {
  await actAs(ada);
  const { wire, session: adas } = await sealCallSessionOffer(bea.userId, keysOf(bea), offer());
  await actAs(bea);
  const context = { dialogId, kind: 'offer', peerIdentityKey: keysOf(ada).publicKey } as const;
  const opened = await openCallSessionOffer(ada.userId, wire, context);
  return { wire, adas, beas: opened.session, signal: opened.signal };
}

test('the offer carries the key of the call, and what follows opens once, in its place only', async () => {
  const { adas, beas, signal } = await beginSession();
  expect(signal).toMatchObject({
    callType: 'audio',
    description,
    from: ada.userId,
    to: bea.userId,
  });
  expect(beas.key.extractable).toBe(false);

  const sealed = await sealCallSignalV2(beas, mute());
  await actAs(ada);
  const context = { dialogId, callId, kind: 'media_state' } as const;
  const refused = (given: Promise<unknown>, code: string) =>
    expect(given).rejects.toMatchObject({ name: 'CallSignalError', code });
  // The refusals come before the successful opening on purpose: they show that a wrong context
  // doesn't use up the nonce.
  await refused(
    openCallSignalV2(adas, sealed, { ...context, kind: 'screen_state' }),
    'CALL_SIGNAL_CONTEXT_MISMATCH',
  );
  await refused(
    openCallSignalV2(adas, sealed, { ...context, callId: 'call-0002' }),
    'CALL_SIGNAL_CONTEXT_MISMATCH',
  );
  const envelope = JSON.parse(sealed);
  const [first = ''] = envelope.content;
  // Exchanges the first base64 character for another valid one. The envelope keeps its form and
  // length, so it is the decryption that must notice the change.
  const forged = { ...envelope, content: (first === 'A' ? 'B' : 'A') + envelope.content.slice(1) };
  await refused(openCallSignalV2(adas, JSON.stringify(forged), context), 'CALL_SIGNAL_AUTH_FAILED');
  expect(await openCallSignalV2(adas, sealed, context)).toMatchObject({ audioMuted: true });
  await refused(openCallSignalV2(adas, sealed, context), 'CALL_SIGNAL_REPLAYED');
  // Her own signals, sent back to her.
  const own = await sealCallSignalV2(adas, mute());
  await refused(openCallSignalV2(adas, own, context), 'CALL_SIGNAL_CONTEXT_MISMATCH');
});

test.each([
  ['of the caller is ahead', 1, 0],
  ['of the one who is called is behind', 0, -1],
])('a call rings although the clock %s', async (_, callersHour, readersHour) => {
  // Read while the clock is still real, so both people's hours are counted from the same moment.
  const now = Date.now();
  const setClock = async (person: Person, hour: number) => {
    // Only `Date` is faked; real timers keep running, so requests can still finish.
    vi.useFakeTimers({ toFake: ['Date'], now: now + hour * HOUR });
    await actAs(person);
    // Any answer tells the server's time.
    await getE2eeStatus();
  };
  // With the caller an hour ahead, an uncorrected stamp would seem 60 minutes in the future, far
  // beyond the five that are allowed.
  await setClock(ada, callersHour);
  const { wire } = await sealCallSessionOffer(bea.userId, keysOf(bea), offer());
  await setClock(bea, readersHour);
  const context = { dialogId, kind: 'offer', peerIdentityKey: keysOf(ada).publicKey } as const;
  const { signal } = await openCallSessionOffer(ada.userId, wire, context);
  expect(signal.callType).toBe('audio');
  vi.useRealTimers();
  // Asks once more under the real clock, so that the tests after this one don't go on with the
  // false difference.
  await getE2eeStatus();
});

test('nobody calls in the name of somebody else', async () => {
  const { wire } = await beginSession();
  const eve = await registerPerson();
  await actAs(bea);
  const context = { dialogId, kind: 'offer' } as const;
  const open = (senderId: number, peerIdentityKey: string | null) =>
    openCallSessionOffer(senderId, wire, { ...context, peerIdentityKey });
  // The right sender with somebody else's key, then the wrong sender with the right key, then no
  // key at all.
  await expect(open(ada.userId, keysOf(eve).publicKey)).rejects.toMatchObject({
    code: 'CALL_SIGNAL_AUTH_FAILED',
  });
  await expect(open(eve.userId, keysOf(ada).publicKey)).rejects.toThrow();
  await expect(open(ada.userId, null)).rejects.toMatchObject({ code: 'CALL_IDENTITY_MISSING' });
  await actAs(ada);
  // Ada already knows Bea's keys from `beginSession`, so an exchanged classic key is noticed
  // before anything is sealed. The message arrives unchanged because that check isn't wrapped.
  await expect(
    sealCallSessionOffer(bea.userId, { ...keysOf(bea), publicKey: keysOf(eve).publicKey }, offer()),
  ).rejects.toThrow('security keys have changed');
});

test('the older form opens with the keys of the conversation', async () => {
  await actAs(ada);
  const sealed = await sealLegacyCallSignal(bea.userId, offer());
  await actAs(bea);
  const context = { dialogId, kind: 'offer', peerIdentityKey: keysOf(ada).publicKey } as const;
  // Takes the key out of the context, which must be refused for an offer even in this form.
  const { peerIdentityKey: _, ...unnamed } = context;
  await expect(openLegacyCallSignal(ada.userId, sealed, unnamed)).rejects.toMatchObject({
    code: 'CALL_IDENTITY_MISSING',
  });
  expect(await openLegacyCallSignal(ada.userId, sealed, context)).toMatchObject({ description });
});

/**
 * The nonce has eight characters, the fewest that an identifier may have.
 */
const stamp = { version: 1, from: 1, to: 2, dialogId: 3, nonce: 'nonce-01' };
const sdp = (length: number) => ({ type: 'offer', sdp: 'v'.repeat(length) });
const started = { kind: 'offer', callType: 'video', description: sdp(16) };
const candidate = (length: number) => ({
  kind: 'candidate',
  callId,
  candidate: { candidate: 'c'.repeat(length), sdpMid: '0', sdpMLineIndex: 0 },
});

// The columns are a name, the fields that differ from the stamp, and a part of the expected
// message, or null where the signal is valid. `createdAt` is given relative to the faked present:
// `HOUR / 12` is 300,000 ms, the five minutes that a signal may be ahead, and one more millisecond
// is refused.
test.each<[string, object, string | null]>([
  ['five hours old', { ...started, createdAt: -5 * HOUR }, null],
  ['older', { ...started, createdAt: -5 * HOUR - 1 }, 'outside its validity window'],
  ['five minutes ahead', { ...started, createdAt: HOUR / 12 }, null],
  ['further ahead', { ...started, createdAt: HOUR / 12 + 1 }, 'outside its validity window'],
  ['a named offer', { ...started, callId }, 'initial call offer'],
  ['an offer of nothing', { ...started, callType: undefined }, 'initial call offer'],
  ['a short description', { ...started, description: sdp(15) }, 'initial call offer'],
  ['the longest description', { ...started, description: sdp(65_536) }, null],
  ['a longer one', { ...started, description: sdp(65_537) }, 'initial call offer'],
  ['an offer as an answer', { ...started, kind: 'answer', callId }, 'call answer'],
  ['the longest candidate', candidate(8192), null],
  ['a longer one', candidate(8193), 'ICE candidate'],
  ['an unnamed state', { kind: 'screen_state', sharing: true }, 'screen-share state'],
  ['half a state', { kind: 'media_state', callId, audioMuted: true }, 'call media state'],
  ['another kind', { kind: 'toString', callId }, 'decrypted call signal'],
])('%s', (_, fields, failure) => {
  // Ten hours after the epoch, so that a signal five hours old still has a positive time.
  vi.useFakeTimers({ now: 10 * HOUR });
  const { createdAt = 0, ...rest } = fields as { createdAt?: number };
  const signal = { ...stamp, ...rest, createdAt: 10 * HOUR + createdAt };
  // The very object that was given comes back, not a copy.
  if (failure === null) expect(validateCallSignal(signal)).toBe(signal);
  else expect(() => validateCallSignal(signal)).toThrow(failure);
});
