import { useLayoutEffect } from 'react';
import { MoreIcon } from '@/ui/icons';
import { DropdownMenu, type DropdownMenuProps, type MenuTrigger } from '@/ui/overlays/DropdownMenu';
import { useHoldRows } from './heldRows';

interface RowMenuButtonProps extends Pick<DropdownMenuProps, 'items'> {
  label: string;
  /** Tells the dots of one row from those of the others. */
  'aria-description'?: string;
  disabled?: boolean;
  /** Whether Tab stops here. */
  isReachable: boolean;
  /** Takes what opens and closes the menu from elsewhere. */
  toggleRef?: { current: () => void };
}

function TriggerButton({
  menu: { open, toggle, ref, triggerProps },
  label,
  disabled,
  isReachable,
  toggleRef,
  ...description
}: Omit<RowMenuButtonProps, 'items'> & { menu: MenuTrigger }) {
  useHoldRows(open);
  useLayoutEffect(() => {
    if (toggleRef) toggleRef.current = toggle;
  });
  return (
    <button
      {...triggerProps}
      {...description}
      ref={ref}
      type="button"
      className="row-more"
      aria-label={label}
      title={label}
      disabled={disabled}
      tabIndex={isReachable ? 0 : -1}
      onClick={toggle}
    >
      <MoreIcon size={17} />
    </button>
  );
}

/** The dots at the end of a row. */
export function RowMenuButton({ items, ...button }: RowMenuButtonProps) {
  return (
    <DropdownMenu
      align="end"
      items={items}
      trigger={(menu) => <TriggerButton menu={menu} {...button} />}
    />
  );
}
