type RecordZubiMessage = (
  userId: number,
  event: { type: 'message'; id: string },
) => { saved: boolean };

const REMEMBERED = 512;

let recordMessage: RecordZubiMessage | null = null;
const counted = new Set<string>();
/** Messages that were sent before the pet's game was there. */
let early: (readonly [userId: number, messageId: number])[] = [];

/** The pet's game builds on messages and not the other way round, so it registers here. */
export function setZubiMessageRecorder(record: RecordZubiMessage | null): void {
  recordMessage = record;
  const waiting = early;
  early = [];
  for (const [userId, messageId] of waiting) countMessageForZubi(userId, messageId);
}

/** One sent message counts once in the pet's game, however often it is acknowledged. */
export function countMessageForZubi(userId: number, messageId: number): void {
  if (recordMessage === null) {
    early = [...early, [userId, messageId] as const].slice(-REMEMBERED);
    return;
  }
  const key = `${userId}:${messageId}`;
  if (
    counted.has(key) ||
    !recordMessage(userId, { type: 'message', id: String(messageId) }).saved
  ) {
    return;
  }
  counted.add(key);
  for (const oldest of counted) {
    if (counted.size <= REMEMBERED) break;
    counted.delete(oldest);
  }
}
