/*
 * Puts a native checkbox and its words into one label, so that pressing the words ticks it too.
 */
import type { ComponentProps } from 'react';
import { classNames } from '@/ui/classNames';

interface CheckboxProps extends Omit<ComponentProps<'input'>, 'type' | 'onChange'> {
  onChange: (checked: boolean) => void;
}

/** A box to tick, with its words as children. */
export function Checkbox({ children, className, onChange, ...rest }: CheckboxProps) {
  // `className` goes to the label, all other properties to the input.
  return (
    <label className={classNames('checkbox', className)}>
      <input {...rest} type="checkbox" onChange={({ target }) => onChange(target.checked)} />
      {children}
    </label>
  );
}
