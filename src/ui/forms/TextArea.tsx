/*
 * Wraps a `textarea` in a styled span: `className` goes to the span, while `invalid` or the
 * caller's own `aria-invalid` marks the inner element.
 */
import type { ComponentProps } from 'react';
import { classNames } from '@/ui/classNames';

interface TextAreaProps extends ComponentProps<'textarea'> {
  invalid?: boolean;
}

export function TextArea({
  invalid,
  className,
  'aria-invalid': ariaInvalid,
  ...rest
}: TextAreaProps) {
  return (
    <span className={classNames('field field-area', className)}>
      <textarea {...rest} aria-invalid={invalid || ariaInvalid || undefined} />
    </span>
  );
}
