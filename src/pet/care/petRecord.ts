import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isRecord } from '@/lib/isRecord';
import { cutText } from '@/lib/texts';

/** From 0 to 100; `hunger` is how full the pet is. */
export interface ZubiNeeds {
  hunger: number;
  energy: number;
  joy: number;
}

/**
 * The pet as it was when somebody last cared for it or named it. What time takes is worked out when it is shown:
 * stored, each step would be rounded away, and the device that looked last would seem to have cared last.
 */
export interface ZubiPetRecord extends ZubiNeeds {
  name: string;
  lastCareAt: number;
  bornAt: number;
  /** 0: never. Unknown in records of clients that do not write it. */
  namedAt?: number;
}

export type ZubiCare = 'feed' | 'play' | 'pet' | 'rest';
export type ZubiMood = 'hungry' | 'sleepy' | 'playful' | 'curious' | 'happy';

export const FIRST_NAME = 'Zubi';
export const LONGEST_NAME = 24;
const HOUR_MS = 3_600_000;
/** Nothing is taken before. Clocks of devices may differ by as much. */
const SHORTEST_DECAY_MS = 0.08 * HOUR_MS;

const firstNeeds: ZubiNeeds = { hunger: 62, energy: 78, joy: 70 };
const lossPerHour: ZubiNeeds = { hunger: 0.7, energy: 0.45, joy: 0.35 };

const clampNeed = (value: number) => Math.min(100, Math.max(0, Math.round(value)));

export const newZubiPet = (time: number): ZubiPetRecord => ({
  name: FIRST_NAME,
  ...firstNeeds,
  lastCareAt: time,
  bornAt: time,
  namedAt: 0,
});

const cleanName = (name: string) => cutText(name.trim(), LONGEST_NAME).trim() || FIRST_NAME;

/** A stored or received pet, each unusable field with its default; null when there is none. */
export function readZubiPet(stored: unknown, time: number): ZubiPetRecord | null {
  if (!isRecord(stored)) return null;
  const need = (name: keyof ZubiNeeds) => {
    const value = stored[name];
    return typeof value === 'number' && Number.isFinite(value)
      ? clampNeed(value)
      : firstNeeds[name];
  };
  const moment = (value: unknown) => {
    const known = Number(value);
    // From a clock that runs ahead. Kept, it would win over all care until then.
    const isPossible = known > 0 && known <= time + SHORTEST_DECAY_MS;
    return isPossible ? known : time;
  };
  return {
    name: typeof stored.name === 'string' ? cleanName(stored.name) : FIRST_NAME,
    hunger: need('hunger'),
    energy: need('energy'),
    joy: need('joy'),
    lastCareAt: moment(stored.lastCareAt),
    bornAt: moment(stored.bornAt),
    ...(typeof stored.namedAt === 'number' && {
      namedAt: stored.namedAt > 0 ? moment(stored.namedAt) : 0,
    }),
  };
}

/** The pet that the server has. One of an unknown time would pass for cared for just now, and replace the own one. */
export function readReceivedZubi(received: unknown, time: number): ZubiPetRecord | null {
  return isRecord(received) && Number(received.lastCareAt) > 0 ? readZubiPet(received, time) : null;
}

/** The same by another clock. Devices agree on who was later by that of the server. */
export function byOtherClock<Pet extends Partial<ZubiPetRecord>>(pet: Pet, ahead: number): Pet {
  const times = (['lastCareAt', 'bornAt', 'namedAt'] as const).flatMap((field) => {
    const time = Number(pet[field]);
    return time > 0 ? [[field, time + ahead]] : [];
  });
  return { ...pet, ...Object.fromEntries(times) };
}

/** What the pet needs at this time. */
export function needsAt(pet: ZubiPetRecord, time: number): ZubiNeeds {
  const { hunger, energy, joy } = pet;
  const passed = time - pet.lastCareAt;
  if (passed < SHORTEST_DECAY_MS) return { hunger, energy, joy };
  const hours = passed / HOUR_MS;
  return {
    hunger: clampNeed(hunger - lossPerHour.hunger * hours),
    energy: clampNeed(energy - lossPerHour.energy * hours),
    joy: clampNeed(joy - lossPerHour.joy * hours),
  };
}

function afterCare({ hunger, energy, joy }: ZubiNeeds, care: ZubiCare): ZubiNeeds {
  switch (care) {
    case 'feed':
      return { hunger: Math.max(85, hunger + 28), energy, joy: joy + 8 };
    case 'play':
      return { hunger: hunger - 3, energy: energy - 4, joy: Math.max(85, joy + 24) };
    case 'pet':
      return { hunger, energy, joy: joy + 8 };
    default:
      return { hunger: hunger - 4, energy: Math.max(85, energy + 30), joy: joy + 4 };
  }
}

/** What somebody does for the pet: care, or another name. */
export type ZubiDeed = { at: number } & ({ care: ZubiCare } | { name: string });

export function doForZubi(pet: ZubiPetRecord, deed: ZubiDeed): ZubiPetRecord {
  // Later than what it builds on, also where this clock is a little behind: the later one wins.
  const at = Math.max(deed.at, pet.lastCareAt + 1);
  const needs = needsAt(pet, at);
  if ('name' in deed) {
    return { ...pet, ...needs, name: cleanName(deed.name), lastCareAt: at, namedAt: at };
  }
  const { hunger, energy, joy } = afterCare(needs, deed.care);
  return {
    ...pet,
    hunger: clampNeed(hunger),
    energy: clampNeed(energy),
    joy: clampNeed(joy),
    lastCareAt: at,
  };
}

/** The pet that was cared for later. A name given meanwhile on the other device stays. */
export function laterZubi(local: ZubiPetRecord, server: ZubiPetRecord): ZubiPetRecord {
  const [later, earlier] = local.lastCareAt > server.lastCareAt ? [local, server] : [server, local];
  const wasRenamed =
    later.namedAt !== undefined && earlier.namedAt !== undefined && earlier.namedAt > later.namedAt;
  return wasRenamed ? { ...later, name: earlier.name, namedAt: earlier.namedAt } : later;
}

export function zubiMood({ hunger, energy, joy }: ZubiNeeds): ZubiMood {
  if (hunger < 28) return 'hungry';
  if (energy < 28) return 'sleepy';
  if (joy > 78 && energy > 55) return 'playful';
  return joy < 35 ? 'curious' : 'happy';
}

const moodTitles: Record<ZubiMood, string> = {
  hungry: text('{0} is peckish'),
  sleepy: text('{0} needs a nap'),
  playful: text('{0} wants to play'),
  curious: text('{0} is watching you'),
  happy: text('{0} is thriving'),
};

export const zubiMoodTitle = (mood: ZubiMood, name: string): string =>
  translate(moodTitles[mood], [name]);
