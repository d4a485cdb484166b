import { type Bytes, base64Decode, utf8DecodeStrict, utf8Encode } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';
import { RatchetDecryptError } from './errors';

/** What travels: its JSON text is the content of the message. */
export interface RatchetEnvelope {
  v: 1;
  /** The exact bytes of the header in Base64. They are authenticated, so nobody may encode them anew. */
  h: string;
  c: string;
}

export interface RatchetHeader {
  /** The sender's current ratchet key. */
  dh: string;
  /** How many messages the sender's previous chain had. */
  pn: number;
  /** Which message of the current chain this is. */
  n: number;
  /** The sender's post-quantum epoch. */
  pe: number;
  /** The highest post-quantum epoch of the receiver that the sender has applied. */
  pa: number;
  pq?: PqAdvance;
  x3?: X3dhPrologue;
}

/** A step of the post-quantum ratchet, repeated until the receiver acknowledges its epoch. */
export interface PqAdvance {
  epoch: number;
  ct: string;
  /** The sender's new KEM key, which the receiver's next advance targets. */
  pk: string;
  /** Id of the receiver's KEM key that `ct` was made for. */
  to: string;
}

/** What the responder needs to derive the first secret, repeated until its first reply. */
export interface X3dhPrologue {
  ik: string;
  ek: string;
  kik: string;
  spk: number;
  kpk: number;
  kct: string;
  opk?: number;
  kopk?: number;
  koct?: string;
}

const badHeader = (message: string) => new RatchetDecryptError(message, 'RATCHET_BAD_HEADER');

const isText = (value: unknown): value is string => typeof value === 'string';
const isWhole = (value: unknown): value is number => Number.isSafeInteger(value);

export function encodeRatchetHeader(header: RatchetHeader): Bytes {
  const { dh, pn, n, pe, pa, pq, x3 } = header;
  return utf8Encode(
    JSON.stringify({
      dh,
      pn,
      n,
      pe,
      pa,
      pq: pq && { epoch: pq.epoch, ct: pq.ct, pk: pq.pk, to: pq.to },
      x3: x3 && {
        ik: x3.ik,
        ek: x3.ek,
        kik: x3.kik,
        spk: x3.spk,
        kpk: x3.kpk,
        kct: x3.kct,
        opk: x3.opk,
        kopk: x3.kopk,
        koct: x3.koct,
      },
    }),
  );
}

function readPqAdvance(value: unknown): PqAdvance {
  if (
    !isRecord(value) ||
    !isWhole(value.epoch) ||
    value.epoch < 0 ||
    !isText(value.ct) ||
    !isText(value.pk) ||
    !isText(value.to)
  ) {
    throw badHeader('Malformed PQ advance in header');
  }
  return { epoch: value.epoch, ct: value.ct, pk: value.pk, to: value.to };
}

function readPrologue(value: unknown): X3dhPrologue {
  if (
    !isRecord(value) ||
    !isText(value.ik) ||
    !isText(value.ek) ||
    !isText(value.kik) ||
    !isText(value.kct) ||
    !isWhole(value.spk) ||
    !isWhole(value.kpk)
  ) {
    throw badHeader('Malformed X3DH prologue in header');
  }
  const { ik, ek, kik, spk, kpk, kct, opk, kopk, koct } = value;
  const prologue: X3dhPrologue = { ik, ek, kik, spk, kpk, kct };
  if (opk !== undefined) {
    if (!isWhole(opk)) throw badHeader('Malformed prekey id');
    prologue.opk = opk;
  }
  if (kopk !== undefined) {
    if (!isWhole(kopk)) throw badHeader('Malformed prekey id');
    prologue.kopk = kopk;
  }
  if (koct !== undefined) {
    if (!isText(koct)) throw badHeader('Malformed prekey ct');
    prologue.koct = koct;
  }
  return prologue;
}

/** Fields that this version does not know are dropped; they stay authenticated in the header's bytes. */
export function decodeRatchetHeader(bytes: Uint8Array): RatchetHeader {
  let value: unknown;
  try {
    value = JSON.parse(utf8DecodeStrict(bytes));
  } catch {
    throw badHeader('Malformed ratchet header');
  }
  if (
    !isRecord(value) ||
    !isText(value.dh) ||
    !isWhole(value.pn) ||
    !isWhole(value.n) ||
    !isWhole(value.pe) ||
    !isWhole(value.pa)
  ) {
    throw badHeader('Malformed ratchet header');
  }
  const { dh, pn, n, pe, pa } = value;
  if (pn < 0 || n < 0 || pe < 0 || pa < 0) throw badHeader('Negative counter in ratchet header');
  const header: RatchetHeader = { dh, pn, n, pe, pa };
  if (value.pq !== undefined) header.pq = readPqAdvance(value.pq);
  if (value.x3 !== undefined) header.x3 = readPrologue(value.x3);
  return header;
}

function isRatchetEnvelope(value: unknown): value is RatchetEnvelope {
  return isRecord(value) && value.v === 1 && isText(value.h) && isText(value.c);
}

export function parseRatchetEnvelope(wire: string): RatchetEnvelope {
  let value: unknown;
  try {
    value = JSON.parse(wire);
  } catch {
    throw new RatchetDecryptError('Malformed ratchet envelope', 'RATCHET_BAD_ENVELOPE');
  }
  if (!isRatchetEnvelope(value)) {
    throw new RatchetDecryptError('Not an OMR1 envelope', 'RATCHET_BAD_ENVELOPE');
  }
  return value;
}

export function readEnvelopePrologue(envelope: RatchetEnvelope): X3dhPrologue | null {
  try {
    if (envelope.v !== 1) return null;
    return decodeRatchetHeader(base64Decode(envelope.h)).x3 ?? null;
  } catch {
    return null;
  }
}
