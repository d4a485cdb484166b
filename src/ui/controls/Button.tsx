/*
 * Wraps the native button with style variants, optional icons and a loading state. While `loading`
 * is set the button is disabled and a spinner is added after the content, which stays rendered.
 */
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '@/ui/classNames';
import { Spinner } from './Spinner';

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: 'primary' | 'secondary' | 'outline' | 'ghost' | 'subtle' | 'danger';
  size?: 'sm' | 'md' | 'lg' | 'icon';
  loading?: boolean;
  leftIcon?: ReactNode;
  rightIcon?: ReactNode;
  fullWidth?: boolean;
}

/**
 * The default type is `button`, since a plain HTML button inside a form would submit it; a form's
 * submit button has to pass `type="submit"`.
 */
export function Button({
  type = 'button',
  variant = 'primary',
  size = 'md',
  loading = false,
  leftIcon,
  rightIcon,
  fullWidth = false,
  disabled = false,
  className,
  children,
  ...rest
}: ButtonProps) {
  return (
    <button
      {...rest}
      type={type}
      disabled={disabled || loading}
      aria-busy={loading || undefined}
      className={classNames(
        'button',
        `button-${variant}`,
        `button-${size}`,
        fullWidth && 'w-full',
        className,
      )}
    >
      <span className="button-content">
        {leftIcon}
        {children}
        {rightIcon}
      </span>
      {loading && <Spinner size={size === 'lg' ? 20 : 16} className="button-spinner" />}
    </button>
  );
}
