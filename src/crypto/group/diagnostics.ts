/*
 * Turns a failure in group encryption into a short console warning: ids, stage, an error code and,
 * for a failed receipt, which prekeys are still here. The error is first reduced to its code, and
 * a line seen shortly before ends the work there, so prekeys are loaded only for a line that will
 * be printed. The memory of printed lines is shared by all groups and accounts.
 */
import {
  findKemOneTimePrekey,
  findKemPrekey,
  findOneTimePrekey,
  findSignedPrekey,
  loadPrivatePrekeys,
} from '@/crypto/prekeys/privatePrekeys';
import { parseRatchetEnvelope, readEnvelopePrologue } from '@/crypto/protocol/direct/envelope';
import { isRecord } from '@/lib/isRecord';

const SILENCE = 30_000;
const REMEMBERED = 128;
const lastLines = new Map<string, number>();

function isRepeated(line: string): boolean {
  const now = Date.now();
  // A line not seen yet counts from minus infinity, so it is never held back. A repeat does not
  // renew the time: a failure that goes on is printed again once 30 seconds have passed.
  if (now - (lastLines.get(line) ?? Number.NEGATIVE_INFINITY) < SILENCE) return true;
  // Keeps the map bounded. Forgetting everything at 128 lines costs no more than a few repeats
  // printed early.
  if (lastLines.size >= REMEMBERED) lastLines.clear();
  lastLines.set(line, now);
  return false;
}

function codeOf(error: unknown): string {
  const code = isRecord(error) ? error.code : undefined;
  // Only short codes in capitals pass, such as `GROUP_BAD_ENVELOPE`; free text in `code` could
  // carry content to the console.
  const isPlain = typeof code === 'string' && /^[A-Z][A-Z0-9_]{0,79}$/.test(code);
  return isPlain ? code : 'GROUP_KEY_OPERATION_FAILED';
}

/** Which of the prekeys that a distribution was sealed for this device still has. */
async function describePrekeys(userId: number, ciphertext: string): Promise<object> {
  const prologue = readEnvelopePrologue(parseRatchetEnvelope(ciphertext));
  if (prologue === null) return {};
  const { spk, kpk, opk, kopk } = prologue;
  const state = await loadPrivatePrekeys(userId);
  // Reduces what was found to true or false, so that no private key gets into the logged object.
  const has = (found: unknown) => Boolean(found);
  return {
    hasPrekeyState: has(state),
    hasSignedPrekey: has(state && findSignedPrekey(state, spk)),
    hasKemPrekey: has(state && findKemPrekey(state, kpk)),
    ...(opk !== undefined && { hasOneTimePrekey: has(state && findOneTimePrekey(state, opk)) }),
    ...(kopk !== undefined && {
      hasKemOneTimePrekey: has(state && findKemOneTimePrekey(state, kopk)),
    }),
  };
}

/** One line on the console, without texts or keys. It never fails. */
export async function logGroupEncryptionFailure(
  userId: number,
  dialogId: number,
  peerId: number,
  stage: 'receive' | 'recover',
  error: unknown,
  ciphertext?: string,
): Promise<void> {
  try {
    const code = codeOf(error);
    // The line is remembered before the prekeys are read: if that fails, nothing is printed and
    // the same failure stays silent for the 30 seconds too.
    if (isRepeated(`${userId}:${dialogId}:${peerId}:${stage}:${code}`)) return;
    const prekeys =
      stage === 'receive' && ciphertext ? await describePrekeys(userId, ciphertext) : {};
    console.warn(
      '[Group encryption]',
      JSON.stringify({ dialogId, peerId, stage, code, ...prekeys }),
    );
  } catch {
    // A diagnosis that fails says nothing.
  }
}
