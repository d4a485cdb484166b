import { memo, type Ref } from 'react';
import { IconButton } from '@/ui/controls/IconButton';
import type { IconComponent } from '@/ui/icons';

interface ToolButtonProps {
  ref?: Ref<HTMLButtonElement>;
  icon: IconComponent;
  label: string;
  /** Beside the icon. */
  name?: string;
  /** Of what the button opens and closes. */
  isOpen?: boolean;
  isPending?: boolean;
  /** The caret stays in the field. */
  keepsFocus?: boolean;
  onPress: () => void;
}

/** A button beside the text, which stays as it is from key to key. */
export const ToolButton = memo(function ToolButton(props: ToolButtonProps) {
  const { ref, icon: Icon, label, name, isOpen, isPending, keepsFocus, onPress } = props;
  return (
    <IconButton
      ref={ref}
      label={label}
      aria-expanded={isOpen}
      active={isOpen}
      className={isPending ? 'composer-ai-pending' : undefined}
      onMouseDown={keepsFocus ? (event) => event.preventDefault() : undefined}
      onClick={onPress}
    >
      <Icon />
      {name && <span className="composer-ai-name">{name}</span>}
    </IconButton>
  );
});
