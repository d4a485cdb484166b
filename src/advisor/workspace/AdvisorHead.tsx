import type { ContextSource } from '@/advisor/memory/sources/advisorScope';
import { translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { ChevronDownIcon, LayersIcon, SlidersIcon } from '@/ui/icons';

interface AdvisorHeadProps {
  sourceId: ContextSource;
  includeBoards: boolean;
  areOptionsOpen: boolean;
  onToggleOptions: () => void;
  onOpenPreferences: () => void;
}

function sourceName(sourceId: ContextSource): string {
  if (sourceId === 'saved_only') return translate('Saved Messages');
  if (sourceId === 'all') return translate('All conversations');
  if (sourceId === 'groups') return translate('Group conversations');
  return translate('Selected conversation');
}

export function AdvisorHead(props: AdvisorHeadProps) {
  const { sourceId, includeBoards, areOptionsOpen, onToggleOptions, onOpenPreferences } = props;
  useLanguage();
  return (
    <header className="advisor-bar">
      <h1>{translate('Osmire AI')}</h1>
      <button
        type="button"
        className="advisor-context"
        aria-expanded={areOptionsOpen}
        onClick={onToggleOptions}
      >
        <LayersIcon size={16} aria-label={translate('AI context')} />
        <span>{sourceName(sourceId)}</span>
        {includeBoards && <b>{translate('+ Boards')}</b>}
        <ChevronDownIcon size={14} />
      </button>
      <IconButton label={translate('Memory & preferences')} onClick={onOpenPreferences}>
        <SlidersIcon />
      </IconButton>
    </header>
  );
}
