/*
 * Shows a quote, with a button to fold it when it has many blocks. The caller counts the blocks,
 * and the quote starts open. Folding sets `data-collapsed` on the wrapper and leaves the children
 * mounted, so state inside them is kept.
 */
import { type ReactNode, useState } from 'react';
import { translate } from '@/i18n/translate';
import { ChevronDownIcon, ChevronUpIcon } from '@/ui/icons';

const MOST_BLOCKS_WITHOUT_TOGGLE = 3;

export function CollapsibleBlockquote({
  dir,
  blocks,
  children,
}: {
  dir: 'auto' | undefined;
  blocks: number;
  children: ReactNode;
}) {
  const [isCollapsed, setCollapsed] = useState(false);
  // Three blocks give a plain quote, four give the button. This return must stay below `useState`,
  // since hooks have to run in the same order on every render.
  if (blocks <= MOST_BLOCKS_WITHOUT_TOGGLE) return <blockquote dir={dir}>{children}</blockquote>;
  const Icon = isCollapsed ? ChevronDownIcon : ChevronUpIcon;
  return (
    <blockquote dir={dir} className="markdown-long-quote">
      <button
        type="button"
        className="markdown-quote-toggle"
        aria-expanded={!isCollapsed}
        aria-label={translate(isCollapsed ? 'Expand quote' : 'Collapse quote')}
        onClick={(event) => {
          event.stopPropagation();
          setCollapsed(!isCollapsed);
        }}
      >
        <Icon size={16} />
      </button>
      <div className="markdown-quote-text" data-collapsed={isCollapsed || undefined}>
        {children}
      </div>
    </blockquote>
  );
}
