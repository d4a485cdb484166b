import {
  whenHistoryIsCleared,
  whenHistoryIsForgotten,
  whenMessagesAreForgotten,
} from '@/messaging/store/forgetMessages';
import { type AiSettingsState, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { currentUserId } from '@/session/authStore';
import type { Removal } from './record/withoutForgotten';

/** What is deleted leaves the memory of the advisor too, also while none is open. */
function takeOut(userId: number | null, removal: Removal): void {
  if (userId === null) return;
  import('./takeOut').then((memory) => memory.takeOut(userId, removal)).catch(() => undefined);
}

whenMessagesAreForgotten((userId, ids) => takeOut(userId, { messageIds: new Set(ids) }));
whenHistoryIsForgotten((userId, dialogId, untilId) =>
  takeOut(userId, { dialogId, ...(untilId !== undefined && { untilId }) }),
);

const cleared = new Map<number, string>();
whenHistoryIsCleared((userId, dialogId, until) => {
  if (cleared.get(dialogId) === until) return;
  cleared.set(dialogId, until);
  takeOut(userId, { dialogId, until });
});

useHiddenMessagesStore.subscribe(({ hidden }, { hidden: before }) => {
  const messageIds = new Set([...hidden].filter((id) => !before.has(id)));
  if (messageIds.size > 0) takeOut(currentUserId(), { messageIds });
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
  const userId = currentUserId();
  if (userId === null || !mayHaveWithdrawn(now, before)) return;
  import('./takeOut').then((memory) => memory.takeOutUnpermitted(userId)).catch(() => undefined);
});
