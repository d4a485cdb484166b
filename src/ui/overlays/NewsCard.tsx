import type { ReactNode, Ref } from 'react';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { useIsFresh } from './useIsFresh';

/** For the link or button in a `NewsCard`, around its `NewsWords`. */
export const newsLink = 'flex min-w-0 flex-1 items-center gap-3 rounded-xl p-1 text-start';

export function NewsWords({ title, children }: { title: ReactNode; children: ReactNode }) {
  return (
    <span className="min-w-0 flex-1 leading-5 *:block *:truncate *:[text-align:-webkit-match-parent]">
      <span dir="auto" className="font-semibold">
        {title}
      </span>
      {children}
    </span>
  );
}

interface NewsCardProps {
  ref?: Ref<HTMLDivElement>;
  children: ReactNode;
  onDismiss: () => void;
}

/** What comes up by itself over any screen, and leads to what it tells of. */
export function NewsCard({ ref, children, onDismiss }: NewsCardProps) {
  const isFresh = useIsFresh();
  return (
    <div ref={ref} className="toast gap-1 p-1.5" data-fresh={isFresh}>
      {children}
      <IconButton label={translate('Dismiss notification')} onClick={onDismiss}>
        <XIcon />
      </IconButton>
    </div>
  );
}
