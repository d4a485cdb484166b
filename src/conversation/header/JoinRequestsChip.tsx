/*
 * Shows a button with the number of waiting join requests of a dialog, which calls `onOpen` when
 * pressed, and draws nothing while there are none.
 */
import { useQuery } from '@tanstack/react-query';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { joinRequestsQuery } from '@/messaging/api/queries';
import { PeopleIcon } from '@/ui/icons';

interface JoinRequestsChipProps {
  dialogId: number;
  onOpen: () => void;
}

/** Tells those who can let people in that somebody waits for it. */
export function JoinRequestsChip({ dialogId, onOpen }: JoinRequestsChipProps) {
  useLanguage();
  // Until data has come the list counts as empty, so the chip stays hidden during loading too.
  const { data: requests = [] } = useQuery(joinRequestsQuery(dialogId));
  if (requests.length === 0) return null;
  return (
    <button type="button" className="pill" onClick={onOpen}>
      <PeopleIcon size={16} />
      {translate(plural(requests.length, '{0} asks to join', '{0} ask to join'), [requests.length])}
    </button>
  );
}
