import type { ReactNode } from 'react';
import { classNames } from '@/ui/classNames';
import type { IconComponent } from '@/ui/icons';

interface CallControlButtonProps {
  /** Translated. */
  label: string;
  icon: IconComponent;
  onPress: () => void;
  /** `danger` is the way out alone; `alert` says that something is off, or recorded. */
  look?: 'plain' | 'active' | 'alert' | 'danger' | 'accept';
  isBig?: boolean;
  /** For what opens something. */
  expanded?: boolean;
  /** For what is on or off. */
  pressed?: boolean;
  /** For what does something else after a press, and is no toggle. */
  value?: string;
  children?: ReactNode;
}

export function CallControlButton(props: CallControlButtonProps) {
  const {
    label,
    icon: Icon,
    onPress,
    look = 'plain',
    isBig = false,
    expanded,
    pressed,
    value,
    children,
  } = props;
  return (
    <button
      type="button"
      className={classNames('call-button', `call-button-${look}`, isBig && 'call-button-big')}
      aria-label={label}
      title={label}
      aria-expanded={expanded}
      aria-pressed={pressed}
      value={value}
      onClick={onPress}
    >
      <Icon size={isBig ? 27 : 22} />
      {children}
    </button>
  );
}
