/*
 * Puts the archived conversations under a button that shows their number and folds them out below
 * it.
 */
import { type ComponentProps, useState } from 'react';
import { formatNumber, translate } from '@/i18n/translate';
import { ArchiveIcon, ChevronDownIcon } from '@/ui/icons';
import { InboxRows } from './InboxRows';

/**
 * The label is fixed here, so callers pass everything else that InboxRows takes.
 */
export function ArchivedRows(rows: Omit<ComponentProps<typeof InboxRows>, 'label'>) {
  // Closed at first, and the rows are not mounted until it is opened.
  const [isOpen, setOpen] = useState(false);
  return (
    <section>
      <button
        type="button"
        className="list-row font-medium text-muted"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <ArchiveIcon size={18} />
        <span className="flex-1">
          {translate('Archived')} ({formatNumber(rows.entries.length)})
        </span>
        <ChevronDownIcon size={18} className={isOpen ? 'rotate-180' : undefined} />
      </button>
      {isOpen && <InboxRows label="Archived" {...rows} />}
    </section>
  );
}
