/*
 * Lays out a short message with an icon on a tinted ground, where `tone` sets the colours of both.
 * Title, text and actions are each left out when absent. The icon is hidden from screen readers,
 * so the words have to carry the meaning without it.
 */
import type { ReactNode } from 'react';
import { classNames } from '@/ui/classNames';

type NoticeTone = 'neutral' | 'accent' | 'success' | 'warning' | 'danger';

/**
 * The class names are written out in full because Tailwind finds them by scanning the source;
 * names assembled from the tone would get no styles. The `Record` type makes a new tone without an
 * entry a compile error.
 */
const tones: Readonly<Record<NoticeTone, { ground: string; icon: string }>> = {
  neutral: { ground: 'bg-surface-inset', icon: 'text-muted' },
  accent: { ground: 'bg-accent/12', icon: 'text-accent-ink' },
  success: { ground: 'bg-success/12', icon: 'text-success' },
  warning: { ground: 'bg-warning/14', icon: 'text-warning' },
  danger: { ground: 'bg-danger/12', icon: 'text-danger' },
};

interface NoticeProps {
  icon: ReactNode;
  tone?: NoticeTone;
  title?: ReactNode;
  children?: ReactNode;
  /** Buttons under the text. */
  actions?: ReactNode;
  className?: string;
}

/** A short explanation with its sign: why something is safe, or what to look out for. */
export function Notice({
  icon,
  tone = 'neutral',
  title,
  children,
  actions,
  className,
}: NoticeProps) {
  const { ground, icon: iconColor } = tones[tone];
  return (
    <div className={classNames('flex gap-3 rounded-lg p-3.5', ground, className)}>
      <span aria-hidden="true" className={classNames('shrink-0 [&>svg]:size-5', iconColor)}>
        {icon}
      </span>
      <div className="min-w-0 grow space-y-1">
        {title && <p className="font-semibold">{title}</p>}
        {children && <div className="text-sm text-muted">{children}</div>}
        {actions && <div className="flex flex-wrap gap-2 pt-2">{actions}</div>}
      </div>
    </div>
  );
}
