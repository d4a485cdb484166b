import { afterEach, expect, test } from 'vitest';
import { createTestGroup } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { enterFreshWorld } from '@/testing/world';
import { emptyRooms, enterRoom, type Guest, soundFrom } from './roomGuest';

afterEach(emptyRooms);

const newKey = () => crypto.getRandomValues(new Uint8Array(32));

async function expectToHear(listener: Guest, speaker: Guest): Promise<void> {
  const before = await soundFrom(listener, speaker);
  await expect.poll(() => soundFrom(listener, speaker)).toBeGreaterThan(before + 0.001);
}

test('two people hear each other', async () => {
  enterFreshWorld();
  const [ada, bea] = [(await registerTestAccount()).id, (await registerTestAccount()).id];
  const dialogId = await createTestGroup([ada, bea]);
  const key = newKey();
  const adas = await enterRoom(ada, dialogId, key);
  const beas = await enterRoom(bea, dialogId, key);
  await adas.room.localParticipant.setMicrophoneEnabled(true);
  await beas.room.localParticipant.setMicrophoneEnabled(true);
  await expectToHear(adas, beas);
  await expectToHear(beas, adas);
});
