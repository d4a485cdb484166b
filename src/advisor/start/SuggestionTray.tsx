/*
 * Lists the suggested prompts as buttons, and passes the full prompt of the pressed one to
 * `onAsk`. The board prompts come first, if boards are included. The parent decides when the tray
 * is mounted and closes it.
 */
import { useEffect, useMemo, useRef } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { boardPrompts, type Situation, suggestedAdvisorPrompts } from './suggestedPrompts';

interface SuggestionTrayProps {
  /**
   * The button that opens the tray points to this id by aria-controls.
   */
  id: string;
  situation: Situation;
  includeBoards: boolean;
  isBusy: boolean;
  onAsk: (prompt: string) => void;
}

export function SuggestionTray(props: SuggestionTrayProps) {
  const { id, situation, includeBoards, isBusy, onAsk } = props;
  // Needed as a dependency below: the labels are translated inside the memo and would otherwise
  // stay in the former language.
  const language = useLanguage();
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are written in the language of the app
  const suggestions = useMemo(
    () => [...(includeBoards ? boardPrompts() : []), ...suggestedAdvisorPrompts(situation)],
    [situation, includeBoards, language],
  );
  const tray = useRef<HTMLDivElement>(null);
  // Runs once, on mounting. After a press by mouse the focus usually does not match
  // :focus-visible, and it is left where it is.
  useEffect(() => {
    // Opened by a key: the ideas stand before the button.
    if (document.activeElement?.matches(':focus-visible'))
      tray.current?.querySelector('button')?.focus();
  }, []);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
    <div
      ref={tray}
      id={id}
      role="group"
      className="advisor-tray"
      aria-label={translate('Suggested prompts')}
    >
      {suggestions.map(({ id: key, label, prompt }) => (
        <button
          key={key}
          type="button"
          className="chip"
          disabled={isBusy}
          onClick={() => onAsk(prompt)}
        >
          {label}
        </button>
      ))}
    </div>
  );
}
