import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';

interface ContextOptionsProps {
  includeBoards: boolean;
  onIncludeBoards: (include: boolean) => void;
  onChooseSource: () => void;
}

/** What the advisor may read, at a glance. */
export function ContextOptions(props: ContextOptionsProps) {
  const { includeBoards, onIncludeBoards, onChooseSource } = props;
  useLanguage();
  return (
    <section className="advisor-options" aria-label={translate('AI context')}>
      <Button variant="subtle" size="sm" onClick={onChooseSource}>
        {translate('Choose conversation context')}
      </Button>
      <label>
        <input
          type="checkbox"
          checked={includeBoards}
          onChange={({ target }) => onIncludeBoards(target.checked)}
        />
        {translate('Include my boards')}
      </label>
    </section>
  );
}
