/*
 * Renders a button that shows an icon and takes its name from `label`.
 */
import type { ComponentProps } from 'react';
import { classNames } from '@/ui/classNames';

export interface IconButtonProps extends Omit<ComponentProps<'button'>, 'type'> {
  /** Names the button for screen readers and in its tooltip. */
  label: string;
  size?: 'sm' | 'md' | 'lg';
  variant?: 'ghost' | 'surface' | 'accent' | 'danger';
  active?: boolean;
}

export function IconButton({
  label,
  size = 'md',
  variant = 'ghost',
  active = false,
  className,
  ...rest
}: IconButtonProps) {
  // Props spread after the label can replace `aria-label` or `title`, but not `type`, which
  // follows them: this button never submits a form.
  return (
    <button
      aria-label={label}
      title={label}
      {...rest}
      type="button"
      className={classNames(
        'icon-button',
        `icon-button-${variant}`,
        `icon-button-${size}`,
        active && 'icon-button-active',
        className,
      )}
    />
  );
}
