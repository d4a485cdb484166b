import { isApiError } from '@/api/errors';
import { whenKeysAreThere } from '@/crypto/identity/ownKeys';
import { text as wording } from '@/i18n/text';
import { getDialog } from '@/messaging/api/dialogs';
import { draftsAreStored } from '@/messaging/drafts/composerDrafts';
import { type LeavingText, loadLeavingTexts, type SentTo } from '@/messaging/drafts/draftRecords';
import { isEdit, LEAVING_LOCK, useUnsavedTexts } from '@/messaging/drafts/unsavedTexts';
import { giveBack, holdNewTexts } from '@/messaging/drafts/unsentText';
import { goOnAfter } from '@/messaging/store/localMessage';
import { currentSession, type Session } from '@/session/session';
import type { SendTarget } from './sealOutgoing';
import { notVerified } from './sendError';
import { sendTextMessage } from './sendText';

type StoredText = LeavingText & { text: string };

/** The readers are those for whom it was written, whatever the server says by now; their keys may be new. */
async function findTarget(userId: number, dialogId: number, sentTo: SentTo): Promise<SendTarget> {
  const target = { dialogId, ...sentTo };
  if (sentTo.dialogType === 'channel') return target;
  await whenKeysAreThere(userId);
  if (sentTo.dialogType === 'group') return target;
  try {
    const { participants } = await getDialog(dialogId);
    const reader = participants?.find((each) => each.userId === sentTo.peerUserId);
    return { ...target, peerPublicKey: reader?.publicKey, peerPqPublicKey: reader?.pqPublicKey };
  } catch (error) {
    const detail = wording('Your message was not sent. Reconnect and try again.');
    throw notVerified(detail, isApiError(error) && error.isRetryable);
  }
}

/** Sends what was sent, and gives everything else back to its field, as well as what only its author can solve. */
async function goOn({ userId, ended }: Session, left: StoredText): Promise<void> {
  const { dialogId, operationId, text, leftAt, sentTo } = left;
  const isSent =
    sentTo !== undefined &&
    (await sendTextMessage({
      ...sentTo,
      dialogId,
      operationId,
      text,
      leftAt,
      waitsForConnection: true,
      findTarget: () => findTarget(userId, dialogId, sentTo),
    }));
  if (!isSent && !ended.aborted) giveBack(operationId);
}

/** Texts of pages that are still open. */
const watched = new Set<string>();

/** Looks again once that page has sent the text, or is closed. */
async function watch({ userId, ended: signal }: Session, operationId: string): Promise<void> {
  watched.add(operationId);
  const options = { mode: 'shared', signal } as const;
  // Another tab that has waited too may be faster.
  await navigator.locks
    .request(LEAVING_LOCK + operationId, options, () => undefined)
    .catch(() => undefined);
  watched.delete(operationId);
  holdNewTexts(takeUpTexts(userId));
}

/** For a text of which nobody takes care. Tabs that wait for it may hold its lock, and be frozen by their phone. */
const takeOver = (operationId: string) =>
  new Promise<() => void>((taken, failed) => {
    navigator.locks
      .request(LEAVING_LOCK + operationId, { steal: true }, () => new Promise<void>(taken))
      .catch(failed);
  });

const isNew = ({ operationId }: LeavingText) =>
  !(operationId in useUnsavedTexts.getState() || watched.has(operationId) || isEdit(operationId));

/**
 * Goes on with the texts that closed pages have left. One tab after the other, so that none gets a text while another has
 * an earlier one.
 */
export async function takeUpTexts(userId: number): Promise<void> {
  const session = currentSession(userId);
  if (session === null) return;
  await navigator.locks.request(`osmire-texts:${userId}`, async () => {
    await draftsAreStored();
    const found = (await loadLeavingTexts(userId)).filter(isNew);
    const { held = [] } = await navigator.locks.query();
    const owned = held.filter(({ mode }) => mode === 'exclusive').map(({ name }) => name);
    const free = new Map<string, () => void>();
    for (const { operationId } of found) {
      if (owned.includes(LEAVING_LOCK + operationId)) void watch(session, operationId);
      else free.set(operationId, await takeOver(operationId));
    }
    // Until now, another tab may have sent them.
    const texts = free.size > 0 ? await loadLeavingTexts(userId).catch(() => []) : [];
    for (const [operationId, letGo] of free) {
      const left = texts.find((each) => each.operationId === operationId);
      if (left === undefined || session.ended.aborted) {
        letGo();
        continue;
      }
      const { dialogId, text, leftAt } = left;
      useUnsavedTexts.setState({ [operationId]: { dialogId, text, letGo } });
      goOnAfter(leftAt);
      void goOn(session, left);
    }
  });
}
