/*
 * Draws the group members that can be mentioned, or a note when there are none, and supplies the
 * ARIA attributes that tie the text field to that list. Since the focus stays in the field, the
 * active option is known to screen readers only through its id. Both halves therefore read the
 * same mentions object and build their ids the same way.
 */
import { translate } from '@/i18n/translate';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { Avatar } from '@/ui/controls/Avatar';
import type { Mentions } from './useMentions';

/**
 * Used for the option and for aria-activedescendant alike; if the two differed, the active member
 * would not be announced.
 */
const optionId = ({ id }: Mentions, index: number) => `${id}-${index}`;

/** What the field says of the list to screen readers: the focus stays in the field. */
export function mentionListProps(mentions: Mentions) {
  const { id, isOpen, candidates, active } = mentions;
  // A closed list is not in the page, so the field must not point to it.
  if (!isOpen) return {};
  return {
    'aria-autocomplete': 'list',
    'aria-controls': id,
    'aria-activedescendant': candidates.length > 0 ? optionId(mentions, active) : undefined,
  } as const;
}

export function MentionList({ mentions }: { mentions: Mentions }) {
  const { id, state, candidates, active, pick } = mentions;
  const label = translate('Mention a group member');
  // The note carries the id of the list, so aria-controls still finds its element. The state
  // matters only here: members already found are shown whatever it says.
  if (candidates.length === 0) {
    const words = {
      loading: translate('Loading group members…'),
      failed: translate('Could not load group members'),
      ready: translate('No matching group members'),
    };
    return (
      <p id={id} role="status" className="composer-panel mention-note">
        {words[state]}
      </p>
    );
  }
  return (
    <div id={id} role="listbox" aria-label={label} className="composer-panel">
      {candidates.map((member, index) => {
        const { id: memberId, username, display_name, avatar_url } = member;
        const name = nameOfPerson(memberId, { displayName: display_name, username });
        return (
          // biome-ignore lint/a11y/useFocusableInteractive: the field keeps the focus and names the active option
          // biome-ignore lint/a11y/useKeyWithClickEvents: keys are taken by the field
          <div
            key={memberId}
            id={optionId(mentions, index)}
            role="option"
            aria-selected={index === active}
            className="list-row mention-option"
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => pick(member)}
          >
            <Avatar src={avatar_url} name={name} size={32} isNamedBeside />
            <b dir="auto">{name}</b>
            <span dir="ltr">@{username}</span>
          </div>
        );
      })}
    </div>
  );
}
