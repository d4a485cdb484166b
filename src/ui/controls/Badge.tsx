/*
 * Renders a span whose `tone` selects the `badge-…` class, while other span props, children
 * included, pass through.
 */
import type { ComponentProps } from 'react';
import { classNames } from '@/ui/classNames';

export interface BadgeProps extends ComponentProps<'span'> {
  tone?: 'neutral' | 'accent' | 'success' | 'danger' | 'warning';
}

export function Badge({ tone = 'neutral', className, ...rest }: BadgeProps) {
  return <span {...rest} className={classNames('badge', `badge-${tone}`, className)} />;
}
