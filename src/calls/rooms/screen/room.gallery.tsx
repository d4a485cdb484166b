/*
 * Fills the room store with sample data and draws the real room screen on top of it, without
 * joining a call. The address's query picks a named state and a number of people; the effect
 * builds the people, patches a connected room into the store and lays the named state over it. The
 * store is shared, so the effect resets it when the sample goes away or the language changes.
 */
import { useEffect } from 'react';
import { type RoomFields, type RoomParticipant, useRoomStore } from '@/calls/rooms/roomStore';
import { useLanguage } from '@/i18n/translate';
import { RoomScreen } from './RoomScreen';

const names = {
  en: ['Nima Rad', 'Mina', 'Omid', 'Leila', 'Sara', 'Reza', 'Arash', 'Dana'],
  fa: ['نیما راد', 'مینا', 'امید', 'لیلا', 'سارا', 'رضا', 'آرش', 'دانا'],
};

/**
 * The index decides who shows what: 0 is oneself, 1 the owner, 2 speaks, 3 has a raised hand and a
 * poor connection, 4 and 5 are muted, and 5 is not encrypted. With fewer than six people some of
 * these cases are missing. Names repeat after eight, but identities stay distinct.
 */
function people(language: 'en' | 'fa', count: number): RoomParticipant[] {
  return Array.from({ length: count }, (_, index) => ({
    identity: `${index + 1}.sample`,
    userId: index + 1,
    name: names[language][index % 8] ?? '',
    avatarUrl: null,
    role: index === 1 ? 'owner' : 'member',
    isLocal: index === 0,
    isSpeaking: index === 2,
    audioLevel: index === 2 ? 0.16 : 0,
    micOn: index !== 4 && index !== 5,
    camOn: false,
    screenOn: false,
    quality: index === 3 ? 'poor' : 'good',
    handRaised: index === 3,
    handRaisedAt: index === 3 ? 1 : null,
    joinedAt: index,
    encrypted: index !== 5,
  }));
}

const device = (kind: MediaDeviceKind, label: string): MediaDeviceInfo => {
  // The label doubles as the device id, which is how 'Headset' below selects the first microphone.
  const facts = { kind, label, deviceId: label, groupId: '' };
  return { ...facts, toJSON: () => facts };
};
const devices: RoomFields['devices'] = {
  audioInputs: [device('audioinput', 'Headset'), device('audioinput', '')],
  audioOutputs: [device('audiooutput', 'Headset')],
  videoInputs: [],
  audioInputId: 'Headset',
  audioOutputId: null,
  videoInputId: null,
};

/** `&room=` names the state; `&people=` says how many are there. */
const states: Record<string, (all: RoomParticipant[]) => Partial<RoomFields>> = {
  live: () => ({}),
  screen: (all) => ({
    participants: all.map((one, index) => ({
      ...one,
      screenOn: index === 1,
      camOn: index === 1,
    })),
  }),
  people: () => ({ panel: 'people' }),
  settings: () => ({ panel: 'settings' }),
  info: () => ({ panel: 'info' }),
  // Its status replaces the 'connected' of the common patch, because the chosen state is spread
  // last.
  recording: () => ({
    panel: 'info',
    recording: true,
    recordingStartedAt: Date.now() - 42_000,
    status: 'reconnecting',
  }),
  small: () => ({ minimized: true }),
  lobby: () => ({ status: 'lobby' }),
  ended: () => ({ status: 'ended' }),
};

/** A room with made-up people. */
export default function RoomSample() {
  const language = useLanguage();
  useEffect(() => {
    const query = new URLSearchParams(location.search);
    // Six people without the parameter. Text that is no number becomes NaN, which Array.from takes
    // as a length of 0.
    const all = people(language, Number(query.get('people') ?? 6));
    // An unknown name falls back to the live state, just as a missing one does.
    const state = states[query.get('room') ?? 'live'] ?? states.live;
    useRoomStore.getState().patch({
      status: 'connected',
      dialogId: 7,
      title: language === 'fa' ? 'کوه‌نوردی آخر هفته' : 'Weekend hike',
      identity: '1.sample',
      isModerator: true,
      participants: all,
      startedAt: Date.now() - 1_421_000,
      e2ee: 'ready',
      devices,
      reactions: [
        { id: '1', identity: '4.sample', name: all[3]?.name ?? '', emoji: '🎉', at: 0 },
        { id: '2', identity: '1.sample', name: 'You', emoji: '👏', at: 0 },
      ],
      ...state?.(all),
    });
    return () => useRoomStore.getState().reset();
  }, [language]);
  return <RoomScreen />;
}
