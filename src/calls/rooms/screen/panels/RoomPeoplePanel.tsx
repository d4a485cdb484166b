/*
 * Draws the searchable list of people in a room from the room store. The panel takes the whole
 * participant list, keeps the search text as its own state, and has sortPeople filter and order a
 * copy on each render. Each row then reads the pin and the moderator right from the store itself,
 * and sends a change of pin through pinParticipant. The search narrows the rows alone and leaves
 * the stored list as it was.
 */
import { useState } from 'react';
import { type RoomParticipant, useRoomStore } from '@/calls/rooms/roomStore';
import { pinParticipant } from '@/calls/rooms/roomView';
import { ModerationMenu } from '@/calls/rooms/screen/ModerationMenu';
import { getLocale, plural, translate, useLanguage } from '@/i18n/translate';
import { Avatar } from '@/ui/controls/Avatar';
import { HandIcon, MicIcon, MicOffIcon, VideoIcon, VideoOffIcon } from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';
import { sortPeople } from './sortPeople';

/**
 * The first match wins: somebody who presents while speaking over a poor connection reads as
 * presenting. Any other quality, with neither of the two, ends in the blank.
 */
function describeState({ screenOn, isSpeaking, quality }: RoomParticipant): string {
  if (screenOn) return translate('Presenting');
  if (isSpeaking) return translate('Speaking');
  if (quality === 'poor' || quality === 'lost') return translate('Poor connection');
  // Keeps the line's height.
  return '\u00a0';
}

function PersonRow({ person }: { person: RoomParticipant }) {
  const { identity, name, avatarUrl, isLocal, role, handRaised, micOn, camOn } = person;
  // The store holds a single pinned identity, so pinning another person replaces it. Pressing the
  // avatar of the pinned person passes null instead of the identity.
  const isPinned = useRoomStore(({ pinned }) => pinned === identity);
  const isModerator = useRoomStore((room) => room.isModerator);
  // Owners and admins carry the same mark.
  const isHost = role === 'owner' || role === 'admin';
  return (
    <li className="room-person">
      <button
        type="button"
        aria-label={translate('Pin {0}', [name])}
        aria-pressed={isPinned}
        onClick={() => pinParticipant(isPinned ? null : identity)}
      >
        <Avatar src={avatarUrl} name={name} size={36} ring={isPinned} />
      </button>
      <div className="room-person-words">
        <span>
          <b dir="auto">{isLocal ? translate('{0} (You)', [name]) : name}</b>
          {isHost && <small className="room-host">{translate('host')}</small>}
        </span>
        <small>{describeState(person)}</small>
      </div>
      {handRaised && (
        <HandIcon size={18} className="text-warning" aria-label={translate('Hand raised')} />
      )}
      <span className="room-person-mic" data-off={!micOn || undefined}>
        {micOn ? (
          <MicIcon size={16} aria-label={translate('Microphone on')} />
        ) : (
          <MicOffIcon size={16} aria-label={translate('Microphone off')} />
        )}
      </span>
      {camOn ? (
        <VideoIcon size={16} aria-label={translate('Camera on')} />
      ) : (
        <VideoOffIcon size={16} className="opacity-50" aria-label={translate('Camera off')} />
      )}
      {isModerator && !isLocal && (
        <ModerationMenu participant={person} label={translate('Options')} />
      )}
    </li>
  );
}

/** Who is there, and who wants to say something. */
export function RoomPeoplePanel() {
  useLanguage();
  const participants = useRoomStore((room) => room.participants);
  const [search, setSearch] = useState('');
  // Counted before the search is applied, so the line still tells of raised hands whose rows the
  // search leaves out.
  const hands = participants.filter(({ handRaised }) => handRaised).length;
  return (
    <>
      <SearchInput value={search} onType={setSearch} placeholder={translate('Search people')} />
      {hands > 0 && (
        <p className="room-hands">
          <HandIcon size={16} />
          {translate(plural(hands, '{0} raised hand', '{0} raised hands'), [hands])}
        </p>
      )}
      <ul>
        {sortPeople(participants, search, getLocale()).map((person) => (
          <PersonRow key={person.identity} person={person} />
        ))}
      </ul>
    </>
  );
}
