import type { JournalEvent, JournalPayload } from '@/contract/journal';

type Kind = JournalEvent['eventType'] | JournalEvent['entityType'];
type Apply = (userId: number, payload: JournalPayload, event: JournalEvent) => unknown;

const registered = new Map<Kind, Apply[]>();

/**
 * Applies entries of the journal, by their type or else by what they are about. An entry counts as applied once
 * all who registered for it are done; one that fails comes again.
 */
export function onJournal(kind: Kind, apply: Apply): void {
  registered.set(kind, [...(registered.get(kind) ?? []), apply]);
}

/** False when nobody has registered for it. */
export async function applyByHandlers(userId: number, event: JournalEvent): Promise<boolean> {
  const handlers = registered.get(event.eventType) ?? registered.get(event.entityType);
  if (handlers === undefined) return false;
  await Promise.all(handlers.map(async (apply) => apply(userId, event.payload ?? {}, event)));
  return true;
}
