import {
  whenHistoryIsCleared,
  whenHistoryIsForgotten,
  whenMessagesAreForgotten,
} from '@/messaging/store/forgetMessages';
import { type AiSettingsState, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { currentUserId } from '@/session/authStore';
import { GATHER, hearRemovals, tellRemoval } from './forget/removals';
import type { Removal } from './forget/withoutForgotten';

// What is deleted leaves the memory of the advisor too, also while none is open.

/** By account. */
const pending = new Map<number, Removal[]>();
let timer: ReturnType<typeof setTimeout> | undefined;

async function takeOutPending(): Promise<void> {
  clearTimeout(timer);
  timer = undefined;
  const all = [...pending];
  pending.clear();
  if (all.length === 0) return;
  const { takeOutOfStored } = await import('./forget/takeOutOfStored');
  for (const [userId, removals] of all) await takeOutOfStored(userId, removals);
}

// What could not be taken out now is left out when the map is opened.
const takeOut = () => void takeOutPending().catch(() => undefined);

hearRemovals((userId, removal) => {
  const removals = pending.get(userId) ?? [];
  if (removal !== null) removals.push(removal);
  pending.set(userId, removals);
  timer ??= setTimeout(takeOut, GATHER);
});

document.addEventListener('visibilitychange', () => {
  if (document.hidden) takeOut();
});

whenMessagesAreForgotten((userId, ids) => tellRemoval(userId, { messageIds: new Set(ids) }));
whenHistoryIsForgotten((userId, dialogId, untilId) =>
  tellRemoval(userId, { dialogId, ...(untilId !== undefined && { untilId }) }),
);

const cleared = new Map<number, string>();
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
