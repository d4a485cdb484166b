import type { ComponentProps } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';

/** Beside words that say the same, it is `aria-hidden`: another role may not have its name. */
interface SpinnerProps extends Omit<ComponentProps<'span'>, 'role'> {
  size?: number;
  label?: string;
}

export function Spinner({ size = 18, label, className, style, ...rest }: SpinnerProps) {
  useLanguage();
  return (
    <span
      role="status"
      aria-label={label ?? translate('Loading')}
      className={classNames('spinner', className)}
      style={{ width: size, height: size, ...style }}
      {...rest}
    />
  );
}
