import type { KeyboardEventHandler, ReactNode, RefCallback } from 'react';

export interface MenuItem {
  /** Unique within its menu. */
  label: string;
  icon?: ReactNode;
  onSelect: () => void;
  disabled?: boolean;
  danger?: boolean;
}

export interface MenuTrigger {
  open: boolean;
  toggle: () => void;
  /** For the trigger element: the menu is placed by it and gives the focus back to it. */
  ref: RefCallback<HTMLElement>;
  triggerProps: {
    id: string;
    'aria-haspopup': 'menu';
    'aria-expanded': boolean;
    'aria-controls': string | undefined;
    onKeyDown: KeyboardEventHandler;
  };
}

export interface DropdownMenuProps {
  trigger: (menu: MenuTrigger) => ReactNode;
  items: readonly (MenuItem | 'separator')[];
  align?: 'start' | 'end';
  className?: string;
}

export function DropdownMenu(_props: DropdownMenuProps): ReactNode {
  throw new Error('not built yet');
}
