/*
 * Fills a place that has no content with a title and, if given, an icon, an explanation and an
 * action. Easy mode drops the description, so anything a person must know belongs in the title or
 * the action.
 */
import type { ComponentProps, ReactNode } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { classNames } from '@/ui/classNames';

/**
 * The native `title` is a string attribute; omitting it lets `title` be any node.
 */
interface EmptyStateProps extends Omit<ComponentProps<'div'>, 'title'> {
  icon?: ReactNode;
  title: ReactNode;
  description?: ReactNode;
  action?: ReactNode;
}

export function EmptyState({
  icon,
  title,
  description,
  action,
  className,
  ...rest
}: EmptyStateProps) {
  const isSimple = useEasyModeStore((state) => state.enabled);
  return (
    <div {...rest} className={classNames('empty-state', className)}>
      {icon && (
        <span className="empty-state-icon" aria-hidden="true">
          {icon}
        </span>
      )}
      <p className="font-semibold text-lg">{title}</p>
      {description && !isSimple && <p className="max-w-80 text-muted">{description}</p>}
      {action && <div className="mt-3">{action}</div>}
    </div>
  );
}
