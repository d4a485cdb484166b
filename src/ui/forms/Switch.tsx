/*
 * Draws an on/off setting as a row whose whole `label` can be pressed, because a press on its text
 * clicks the button inside. The parent holds the state: a click only reports the opposite of
 * `checked`, and the row changes once the parent passes the new value.
 */
import { type ComponentProps, type ReactNode, useId } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { classNames } from '@/ui/classNames';
import { hapticLight } from '@/ui/haptics';

interface SwitchProps extends Omit<ComponentProps<'button'>, 'onChange' | 'type'> {
  checked: boolean;
  onChange: (checked: boolean) => void;
  label?: string;
  description?: ReactNode;
  ariaLabel?: string;
}

/**
 * `rest` is spread before `type`, `role`, `aria-checked` and `onClick`, so callers cannot replace
 * those, but they can replace `aria-describedby`.
 */
export function Switch({
  checked,
  onChange,
  label,
  description,
  ariaLabel,
  className,
  ...rest
}: SwitchProps) {
  const descriptionId = useId();
  const isSimple = useEasyModeStore((state) => state.enabled);
  const shownDescription = isSimple ? null : description;
  return (
    <label className={classNames('switch-row', className)}>
      {(label || shownDescription) && (
        <span className="switch-text">
          {label && <span className="font-medium">{label}</span>}
          {shownDescription && (
            <span id={descriptionId} className="text-muted text-sm">
              {shownDescription}
            </span>
          )}
        </span>
      )}
      <button
        aria-describedby={shownDescription ? descriptionId : undefined}
        {...rest}
        type="button"
        role="switch"
        aria-checked={checked}
        aria-label={ariaLabel ?? label}
        className="switch"
        onClick={() => {
          hapticLight();
          onChange(!checked);
        }}
      />
    </label>
  );
}
