import type { OwnIdentity } from '../direct/handshake';

// No sender keys are handed out yet: there are none to collect.

/** Answers how many keys were imported. */
export async function processAllSenderKeyDistributions(
  _keys: OwnIdentity,
  _userId: number,
  _dialogId?: number,
): Promise<number> {
  return 0;
}
