import {
  whenHistoryIsCleared,
  whenHistoryIsForgotten,
  whenMessagesAreForgotten,
} from '@/messaging/store/forgetMessages';
import { type AiSettingsState, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { whenAccountLeaves } from '@/session/accounts';
import { currentUserId } from '@/session/authStore';
import { isSignedIn } from '@/session/session';
import { dropNotes, noteRemoval, readNotes, removalsIn } from './forget/notedRemovals';
import { GATHER, hearRemovals, tellRemoval } from './forget/removals';
import type { Removal } from './forget/withoutForgotten';

// What is deleted leaves the memory of the advisor too, also while none is open.

/** By account. */
const pending = new Map<number, (Removal | null)[]>();
let timer: ReturnType<typeof setTimeout> | undefined;

async function takeOutPending(): Promise<void> {
  clearTimeout(timer);
  timer = undefined;
  const all = [...pending];
  pending.clear();
  if (all.length === 0) return;
  const { takeOutOfStored } = await import('./forget/takeOutOfStored');
  for (const [userId, removals] of all) {
    if (!isSignedIn(userId)) continue;
    const notes = readNotes(userId);
    await takeOutOfStored(userId, [...removals, ...removalsIn(notes)]);
    if (isSignedIn(userId)) dropNotes(userId, notes);
  }
}

// What could not be taken out now is left out when the map is opened, and tried again with the next start.
const takeOut = () => void takeOutPending().catch(() => undefined);

function takeOutSoon(userId: number, removals: (Removal | null)[]): void {
  pending.set(userId, [...(pending.get(userId) ?? []), ...removals]);
  timer ??= setTimeout(takeOut, GATHER);
}

hearRemovals((userId, removal) => {
  noteRemoval(userId, removal);
  takeOutSoon(userId, [removal]);
});

/** What the last page of this account could not finish. */
function takeOutNoted(): void {
  const userId = currentUserId();
  // Until the account's answer is known, AI may seem to be allowed nothing, and all that is stored would go.
  if (userId === null || !useAiSettingsStore.getState().accountPolicyLoaded) return;
  stopWaiting();
  if (readNotes(userId).length > 0) takeOutSoon(userId, []);
}
const stopWaiting = useAiSettingsStore.subscribe(takeOutNoted);
takeOutNoted();

document.addEventListener('visibilitychange', () => {
  if (document.hidden) takeOut();
});

whenMessagesAreForgotten((userId, ids) => tellRemoval(userId, { messageIds: new Set(ids) }));
whenHistoryIsForgotten((userId, dialogId, untilId) =>
  tellRemoval(userId, { dialogId, ...(untilId !== undefined && { untilId }) }),
);

/** Each reading of the list tells again of all of them. */
const cleared = new Map<number, string>();
// What could not be taken out before the account left has to be told once more when it is back.
whenAccountLeaves(() => cleared.clear());
whenHistoryIsCleared((userId, dialogId, until) => {
  if (cleared.get(dialogId) === until) return;
  cleared.set(dialogId, until);
  tellRemoval(userId, { dialogId, until });
});

useHiddenMessagesStore.subscribe(({ hidden }, { hidden: before }) => {
  const messageIds = new Set([...hidden].filter((id) => !before.has(id)));
  if (messageIds.size > 0) tellRemoval(currentUserId(), { messageIds });
});

function mayHaveWithdrawn(now: AiSettingsState, before: AiSettingsState): boolean {
  return (
    (before.enabled && !now.enabled) ||
    (before.allowAllDialogs && !now.allowAllDialogs) ||
    (before.e2eeConsent !== now.e2eeConsent &&
      Object.keys(before.e2eeConsent).some((id) => !(id in now.e2eeConsent)))
  );
}

useAiSettingsStore.subscribe((now, before) => {
  if (mayHaveWithdrawn(now, before)) tellRemoval(currentUserId(), null);
});
