import { type ReactNode, useState } from 'react';
import { translate } from '@/i18n/translate';
import { EyeIcon, EyeOffIcon } from '@/ui/icons';

/**
 * A press anywhere on it shows or hides the text. The button is a small one in front, so that a screen reader
 * reads the text once it is shown, and links in it can be reached.
 */
export function Spoiler({ children }: { children: ReactNode }) {
  const [isShown, setShown] = useState(false);
  const Icon = isShown ? EyeIcon : EyeOffIcon;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keys have the button in it
    <span
      className="spoiler"
      data-shown={isShown || undefined}
      title={translate(isShown ? 'Tap to hide spoiler' : 'Spoiler — tap to reveal')}
      onClick={(event) => {
        event.stopPropagation();
        setShown(!isShown);
      }}
      onKeyDown={(event) => {
        if (event.key === 'Enter' || event.key === ' ') event.stopPropagation();
      }}
    >
      <button
        type="button"
        className="spoiler-toggle"
        aria-expanded={isShown}
        aria-label={translate(isShown ? 'Hide spoiler' : 'Reveal spoiler')}
      >
        <Icon size={13} />
      </button>
      <span className="spoiler-text" inert={!isShown}>
        {children}
      </span>
    </span>
  );
}
