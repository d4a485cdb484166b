/*
 * Offers two actions on another participant, muting and removing, in a menu behind an icon button.
 * Either one hands the identity to moderateParticipant without waiting for the outcome.
 */
import { moderateParticipant } from '@/calls/rooms/engine/moderation';
import type { RoomParticipant } from '@/calls/rooms/roomStore';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { MicOffIcon, MoreIcon, PersonMinusIcon } from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';

interface ModerationMenuProps {
  /**
   * Two fields are enough, so a caller need not hold a whole participant.
   */
  participant: Pick<RoomParticipant, 'identity' | 'micOn'>;
  /** Translated. */
  label: string;
}

/** What a moderator can do about somebody else. */
export function ModerationMenu({ participant, label }: ModerationMenuProps) {
  const { identity, micOn } = participant;
  return (
    <DropdownMenu
      items={[
        {
          label: translate('Mute for everyone'),
          icon: <MicOffIcon />,
          disabled: !micOn,
          // This works in one direction only: while micOn is false the entry is disabled, and no
          // other entry turns a microphone on.
          onSelect: () => void moderateParticipant(identity, 'mute'),
        },
        {
          label: translate('Remove from room'),
          icon: <PersonMinusIcon />,
          danger: true,
          onSelect: () => void moderateParticipant(identity, 'remove'),
        },
      ]}
      trigger={({ ref, toggle, triggerProps }) => (
        <IconButton {...triggerProps} ref={ref} size="lg" label={label} onClick={toggle}>
          <MoreIcon />
        </IconButton>
      )}
    />
  );
}
