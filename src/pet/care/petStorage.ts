import { isRecord } from '@/lib/isRecord';
import { safeStorage } from '@/lib/storage';
import { accountScopedKey } from '@/preferences/localState';
import {
  doForZubi,
  laterZubi,
  newZubiPet,
  readZubiPet,
  type ZubiCare,
  type ZubiDeed,
  type ZubiPetRecord,
} from './petRecord';

type AccountId = number | null | undefined;

/** More cannot make a difference: every need is full by then. */
const MOST_DEEDS = 20;

interface StoredPet {
  pet: ZubiPetRecord;
  /** What was done here before this device heard whether the account has a pet already. */
  deeds: ZubiDeed[] | null;
}

const petKey = (userId: number) => accountScopedKey('osmire.zubi.pet.v1', userId);

/** Stands once the server has told this device of the pet, or that there is none. */
const toldKey = (userId: number) => accountScopedKey('osmire.zubi.told.v1', userId);

function readStored(userId: number, time: number): StoredPet | null {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(petKey(userId)) ?? 'null');
    const pet = readZubiPet(stored, time);
    if (pet === null || !isRecord(stored)) return null;
    return { pet, deeds: Array.isArray(stored.deeds) ? (stored.deeds as ZubiDeed[]) : null };
  } catch {
    return null;
  }
}

function write(userId: number, { pet, deeds }: StoredPet): void {
  const value = JSON.stringify(deeds === null ? pet : { ...pet, deeds });
  if (safeStorage.get(petKey(userId)) !== value) safeStorage.set(petKey(userId), value);
}

/** A new pet while there is none, which exists once somebody has cared for it. */
export function loadZubiPet(userId: AccountId, time = Date.now()): ZubiPetRecord {
  return (userId ? readStored(userId, time)?.pet : null) ?? newZubiPet(time);
}

function act(userId: AccountId, deed: ZubiDeed): ZubiPetRecord {
  const stored = userId ? readStored(userId, deed.at) : null;
  const pet = doForZubi(stored?.pet ?? newZubiPet(deed.at), deed);
  const deeds = stored === null ? [] : stored.deeds;
  if (userId) write(userId, { pet, deeds: deeds && [...deeds, deed].slice(-MOST_DEEDS) });
  return pet;
}

export const applyZubiCare = (userId: AccountId, care: ZubiCare, at = Date.now()) =>
  act(userId, { at, care });

export const renameZubi = (userId: AccountId, name: string, at = Date.now()) =>
  act(userId, { at, name });

/** Whether the pet that this device shows is that of the account. Until then, another one may live elsewhere. */
export function isZubiKnown(userId: number): boolean {
  if (safeStorage.get(toldKey(userId)) !== null) return true;
  // Earlier releases left no other sign.
  return readStored(userId, Date.now())?.deeds === null;
}

/** Takes over what the server knows of the pet. Null while neither has one. */
export function mergeZubiPet(
  userId: number,
  server: ZubiPetRecord | null,
  time: number,
): ZubiPetRecord | null {
  const stored = readStored(userId, time);
  let pet = server ?? stored?.pet ?? null;
  if (stored !== null && server !== null) {
    pet =
      stored.deeds?.reduce(
        (known, deed) => doForZubi(known, { ...deed, at: Math.min(deed.at, time) }),
        server,
      ) ?? laterZubi(stored.pet, server);
  }
  if (pet !== null) write(userId, { pet, deeds: null });
  safeStorage.set(toldKey(userId), '1');
  return pet;
}
