/*
 * Measures which share of the sound one listener hears was made up while twelve others talk at
 * once. It registers people, puts them in one group and room with a shared key, and publishes a
 * copy of the same microphone for each speaker. Once all voices have arrived and settled, two
 * counts frame a listening period, and their difference gives the percentage.
 */
import { type RemoteTrack, Track } from 'livekit-client';
import { randomBytes } from '@/lib/bytes';
import type { BenchmarkRow } from '@/testing/benchmark';
import { createTestGroup } from '@/testing/conversations';
import { registerPerson } from '@/testing/people';
import { emptyRooms, enterRoom, type Guest } from '@/testing/roomGuest';

const VOICES = 12;
const LISTENED = 10_000;

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

const voicesHeardBy = ({ room }: Guest): RemoteTrack[] =>
  [...room.remoteParticipants.values()].flatMap(
    (speaker) => speaker.getTrackPublication(Track.Source.Microphone)?.track ?? [],
  );

/** All samples so far, and those that had to be made up because nothing had come in time. */
async function countSamples(listener: Guest) {
  const count = { all: 0, concealed: 0 };
  for (const voice of voicesHeardBy(listener)) {
    for (const entry of (await voice.getRTCStatsReport())?.values() ?? []) {
      if (entry.type !== 'inbound-rtp') continue;
      count.all += entry.totalSamplesReceived;
      // Concealed samples include those filled with silence; without them, what remains is sound
      // that was invented.
      count.concealed += entry.concealedSamples - entry.silentConcealedSamples;
    }
  }
  return count;
}

export default async function measureVoices(): Promise<BenchmarkRow[]> {
  const people = [];
  // `<=` registers 13 people for 12 voices: the first one listens, the others speak.
  while (people.length <= VOICES) people.push((await registerPerson()).userId);
  const [listenerId = 0, ...speakerIds] = people;
  const dialogId = await createTestGroup(people);
  const key = randomBytes(32);
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const listener = await enterRoom(listenerId, dialogId, key);
  for (const speakerId of speakerIds) {
    const { room } = await enterRoom(speakerId, dialogId, key, false);
    const [voice] = microphone.clone().getAudioTracks();
    if (voice) await room.localParticipant.publishTrack(voice, { source: Track.Source.Microphone });
  }
  while (voicesHeardBy(listener).length < VOICES) await wait(50);
  // The players settle first.
  await wait(2000);
  // The counters run from the start of each stream, so only the difference belongs to the ten
  // seconds. With 100 of 1000 samples concealed before and 130 of 4000 after, the result is 30 /
  // 3000, or 1 %.
  const before = await countSamples(listener);
  await wait(LISTENED);
  const after = await countSamples(listener);
  await emptyRooms();
  for (const track of microphone.getTracks()) track.stop();
  return [
    {
      name: `Room: made-up sound among ${VOICES} voices`,
      value: (100 * (after.concealed - before.concealed)) / (after.all - before.all),
      unit: '%',
      limit: 1,
    },
  ];
}
