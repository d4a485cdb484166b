/*
 * Turns a stored row into what one member receives. Fields shared by the three kinds are copied
 * once, then each kind adds its own, with private parts chosen by viewerId.
 */
import type { TogetherItem } from '../../../src/contract/together.ts';
import { findDialog } from '../../rows/conversations.ts';
import type { World } from '../../world.ts';
import type { AgreementRow, TogetherRow } from './items.ts';

/** Whoever comes or goes changes what "works for everyone" means. */
export function membershipHasChanged(world: World, agreement: AgreementRow): boolean {
  const dialog = findDialog(world, agreement.dialogId);
  // A conversation that is no longer found gives undefined, which differs from both a date and
  // null, and so counts as changed.
  return dialog?.membershipChangedAt !== agreement.membershipChangedAt;
}

/** The item as this member may see it. */
export function itemFor(world: World, item: TogetherRow, viewerId: number): TogetherItem {
  const { id, kind, status, dialogId, creatorId, createdAt, operationId } = item;
  const common = { id, kind, status, dialogId, creatorId, createdAt, operationId };
  switch (item.kind) {
    case 'memory':
      return {
        ...common,
        category: item.category,
        sourceMessageId: item.sourceMessageId,
        ...(item.payload !== null && { payload: item.payload }),
        approvals: item.approvals,
        removals: item.removals,
      };
    case 'agreement':
      // The rows hold everybody's answers and hints, but only the viewer's own leave here; about
      // the others there is just the number of answers.
      return {
        ...common,
        title: item.title,
        currency: item.currency,
        options: item.options,
        matches: item.matches,
        answeredCount: Object.keys(item.answers).length,
        memberCount: item.memberIds.length,
        myAnswer: item.answers[viewerId],
        privateHints: item.hints[viewerId] ?? [],
        membershipChanged: membershipHasChanged(world, item),
        expiresAt: item.expiresAt,
      };
    case 'conditional':
      // The ciphertext goes out at once, but until the release the wrappedKey goes to the creator
      // alone.
      return {
        ...common,
        recipientId: item.recipientId,
        rule: item.rule,
        ciphertext: item.ciphertext,
        iv: item.iv,
        ...((viewerId === creatorId || status === 'released') && { wrappedKey: item.wrappedKey }),
      };
  }
}
