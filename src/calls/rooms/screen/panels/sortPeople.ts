import type { RoomParticipant } from '@/calls/rooms/roomStore';
import { searchForName } from '@/lib/searchText';

/** Raised hands first, in the order in which they went up; then oneself, and the others by name. */
export function sortPeople(
  people: readonly RoomParticipant[],
  search: string,
  locale: string,
): RoomParticipant[] {
  const isWanted = searchForName(search);
  const { compare } = new Intl.Collator(locale);
  return people
    .filter(({ name }) => isWanted(name))
    .sort((one, other) => {
      if (one.handRaised && other.handRaised) {
        return (one.handRaisedAt ?? 0) - (other.handRaisedAt ?? 0);
      }
      return (
        Number(other.handRaised) - Number(one.handRaised) ||
        Number(other.isLocal) - Number(one.isLocal) ||
        compare(one.name, other.name)
      );
    });
}
