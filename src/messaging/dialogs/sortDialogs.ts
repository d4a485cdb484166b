import type { DialogSummary } from '@/contract/dialogs';
import { timeOf } from '@/lib/timeOf';

/** Saved Messages first, then what is pinned, then the rest; the latest before the earlier ones. */
export function sortDialogs(dialogs: readonly DialogSummary[]): DialogSummary[] {
  const keyed = dialogs.map((dialog) => ({
    dialog,
    pinned: timeOf(dialog.pinnedAt),
    active: timeOf(dialog.lastMessage?.createdAt ?? dialog.createdAt),
  }));
  keyed.sort(
    (a, b) =>
      Number(b.dialog.savedMessages) - Number(a.dialog.savedMessages) ||
      b.pinned - a.pinned ||
      b.active - a.active ||
      b.dialog.dialogId - a.dialog.dialogId,
  );
  return keyed.map(({ dialog }) => dialog);
}
