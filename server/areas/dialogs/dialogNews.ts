import type { ServerEvents } from '../../../src/contract/events.ts';
import type { DialogChangeType } from '../../../src/contract/journal.ts';
import { addToJournal } from '../../journal.ts';
import { memberIdsOf } from '../../rows/conversations.ts';
import type { World } from '../../world.ts';

/** Through the journal, from which clients also catch up on what they missed. */
export function tellOfDialog(
  world: World,
  dialogId: number,
  eventType: DialogChangeType,
  userIds: Iterable<number> = memberIdsOf(world, dialogId),
): void {
  addToJournal(world, userIds, {
    eventType,
    entityType: 'dialog',
    entityId: dialogId,
    payload: { dialogId },
  });
}

type AnnouncedChange = DialogChangeType & keyof ServerEvents;

/** Also by a socket event of its own. It names only the conversation; clients read it again. */
export function announceDialog(
  world: World,
  dialogId: number,
  event: AnnouncedChange,
  userIds: readonly number[] = memberIdsOf(world, dialogId),
): void {
  world.hub.toUsers(userIds, event, { dialogId });
  tellOfDialog(world, dialogId, event, userIds);
}
