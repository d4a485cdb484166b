import type { DialogSummary } from '@/contract/dialogs';
import { timeOf } from '@/lib/timeOf';

interface DialogTimes {
  pinned: number;
  active: number;
}

// Reading 2,000 dates costs more than sorting by them, and a new message changes one conversation.
const knownTimes = new WeakMap<DialogSummary, DialogTimes>();

/** Epoch milliseconds by which a conversation has its place in the list. */
export function timesOf(dialog: DialogSummary): DialogTimes {
  let times = knownTimes.get(dialog);
  if (times === undefined) {
    const { pinnedAt, lastMessage, createdAt } = dialog;
    times = { pinned: timeOf(pinnedAt), active: timeOf(lastMessage?.createdAt ?? createdAt) };
    knownTimes.set(dialog, times);
  }
  return times;
}

export function sortDialogs(dialogs: readonly DialogSummary[]): DialogSummary[] {
  return dialogs.toSorted((a, b) => {
    const [timesA, timesB] = [timesOf(a), timesOf(b)];
    return (
      Number(b.savedMessages) - Number(a.savedMessages) ||
      timesB.pinned - timesA.pinned ||
      timesB.active - timesA.active ||
      b.dialogId - a.dialogId
    );
  });
}
