/*
 * Offers the known kinds in a dropdown behind a pill button and passes the chosen one to `onOpen`.
 * It keeps no state: the menu supplies the button's ref, toggle and attributes.
 */
import type { TogetherKind } from '@/contract/together';
import { translate, useLanguage } from '@/i18n/translate';
import { ChevronDownIcon, PeopleIcon } from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { togetherKinds } from './togetherKinds';

interface TogetherMenuTriggerProps {
  onOpen: (kind: TogetherKind) => void;
}

export function TogetherMenuTrigger({ onOpen }: TogetherMenuTriggerProps) {
  // The labels are translated while rendering, so another language shows only after a new render.
  useLanguage();
  return (
    <DropdownMenu
      items={togetherKinds.map(({ kind, title, icon: Icon }) => ({
        label: translate(title),
        icon: <Icon />,
        onSelect: () => onOpen(kind),
      }))}
      trigger={({ ref, toggle, triggerProps }) => (
        <button
          type="button"
          ref={ref}
          className="pill"
          aria-label={translate('Together in this chat')}
          {...triggerProps}
          onClick={toggle}
        >
          <PeopleIcon size={16} />
          {translate('Together')}
          <ChevronDownIcon size={14} />
        </button>
      )}
    />
  );
}
