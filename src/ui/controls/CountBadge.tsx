/*
 * Shows a positive count in a small badge, capped for display: 99 stays 99, and 100 becomes 99+.
 */
import type { ComponentProps } from 'react';
import { formatNumber, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';

interface CountBadgeProps extends Omit<ComponentProps<'span'>, 'children'> {
  count: number;
}

export function CountBadge({ count, className, ...rest }: CountBadgeProps) {
  useLanguage();
  // Written as a negation so that NaN renders nothing too, like zero and negative counts.
  if (!(count > 0)) return null;
  return (
    <span {...rest} className={classNames('count-badge', className)}>
      {count > 99 ? `${formatNumber(99)}+` : formatNumber(count)}
    </span>
  );
}
