import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { ChevronDownIcon } from '@/ui/icons';

interface MoreSuggestionsProps {
  isOpen: boolean;
  onToggle: () => void;
}

/** Stands in every suggestion; `noticed.css` shows it in the first one, where others follow. */
export function MoreSuggestions({ isOpen, onToggle }: MoreSuggestionsProps) {
  return (
    <span className="notice-more">
      <IconButton
        size="sm"
        label={translate('More suggestions')}
        aria-expanded={isOpen}
        onClick={onToggle}
      >
        <ChevronDownIcon />
      </IconButton>
    </span>
  );
}
