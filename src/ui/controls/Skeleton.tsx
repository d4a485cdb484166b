import type { ComponentProps } from 'react';
import { classNames } from '@/ui/classNames';

interface SkeletonProps extends ComponentProps<'div'> {
  rounded?: 'sm' | 'md' | 'lg' | 'xl' | 'full';
}

/** Holds the place of something that loads; `className` gives it its size. */
export function Skeleton({ rounded = 'md', className, ...rest }: SkeletonProps) {
  return (
    <div
      {...rest}
      aria-hidden="true"
      className={classNames('skeleton', `skeleton-${rounded}`, className)}
    />
  );
}
