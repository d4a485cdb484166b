import { useState } from 'react';
import { translate } from '@/i18n/translate';

/** Hidden words within plain text. Once shown they stay. */
export function SpoilerText({ text }: { text: string }) {
  const [isShown, setShown] = useState(false);
  // It keeps the focus that revealed it.
  if (isShown) {
    return (
      <span tabIndex={-1} className="spoiler-text-shown">
        {text}
      </span>
    );
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button does not break over lines
    <span
      role="button"
      tabIndex={0}
      className="spoiler-text-hidden"
      aria-label={translate('Spoiler — tap to reveal')}
      onClick={(event) => {
        event.stopPropagation();
        setShown(true);
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return;
        event.preventDefault();
        event.stopPropagation();
        setShown(true);
      }}
    >
      {text}
    </span>
  );
}
