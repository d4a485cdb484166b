/*
 * Wraps an `input` with an optional icon and end slot in a styled span, which takes `className`;
 * other props reach the input. `type` comes before them, so a caller can ask for `search` instead
 * of `text`.
 */
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '@/ui/classNames';

export interface TextInputProps extends ComponentProps<'input'> {
  invalid?: boolean;
  /** Decoration inside the start edge. */
  leftIcon?: ReactNode;
  /** Something to press inside the end edge. */
  rightSlot?: ReactNode;
}

export function TextInput({
  invalid,
  leftIcon,
  rightSlot,
  className,
  'aria-invalid': ariaInvalid,
  ...rest
}: TextInputProps) {
  return (
    <span className={classNames('field', className)}>
      {leftIcon && (
        <span className="field-icon" aria-hidden="true">
          {leftIcon}
        </span>
      )}
      <input type="text" {...rest} aria-invalid={invalid || ariaInvalid || undefined} />
      {rightSlot}
    </span>
  );
}
