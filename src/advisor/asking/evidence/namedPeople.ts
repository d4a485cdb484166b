import type { MemoryEvidence } from '@/advisor/memory/graph/memoryGraph';
import { maySpeakOf } from '@/ai/personForAi';
import type { DialogSummary } from '@/contract/dialogs';
import { namesOfPerson } from '@/messaging/dialogs/nameOfPerson';
import type { NamedUser } from '@/ui/format';

type Names = readonly string[];

/** All names of the people in what is remembered, as `namesOfPerson` has them; null where there is no person. */
export interface NamedPeople {
  /** Who has written it. */
  writerOf: (item: MemoryEvidence) => Names | null;
  /** With whom a conversation is. */
  partnerIn: (dialogId: number | null) => Names | null;
}

export function createNamedPeople(dialogs: readonly DialogSummary[]): NamedPeople {
  const partners = new Map(
    dialogs.map(({ dialogId, savedMessages, participant }) => [
      dialogId,
      savedMessages ? null : participant,
    ]),
  );
  const known = new Map<string, Names>();
  function namesOf(person: NamedUser): Names {
    const key = `${person.username} ${person.displayName}`;
    const names = known.get(key) ?? namesOfPerson(person);
    known.set(key, names);
    return names;
  }
  return {
    writerOf({ origin, sender, username, dialogId }) {
      if (sender === 'You' || (origin !== 'message' && origin !== 'saved')) return null;
      return namesOf({
        username: username ?? partners.get(dialogId ?? 0)?.username,
        displayName: sender,
      });
    },
    partnerIn(dialogId) {
      const partner = partners.get(dialogId ?? 0);
      return partner ? namesOf(partner) : null;
    },
  };
}

/** The map knows people as they call themselves: under which names it has those whom a question may call otherwise. */
export function labelsOfAsked(
  question: string,
  evidence: readonly MemoryEvidence[],
  { writerOf, partnerIn }: NamedPeople,
): ReadonlySet<string> {
  const isAsked = maySpeakOf(question);
  const known = new Map<Names | null, boolean>([[null, false]]);
  const isMeant = (names: Names | null): boolean => {
    const found = known.get(names) ?? isAsked(names ?? []);
    known.set(names, found);
    return found;
  };
  const labels = new Set<string>();
  for (const item of evidence) {
    if (isMeant(writerOf(item))) labels.add(item.sender.toLowerCase());
    if (isMeant(partnerIn(item.dialogId))) labels.add(item.dialog.toLowerCase());
  }
  return labels;
}
