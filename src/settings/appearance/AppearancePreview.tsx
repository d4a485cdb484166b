/*
 * Draws a small made-up conversation with the stylesheets of the bubbles and the composer, so that
 * it takes on their look. It keeps no state, and its composer is only a picture without an input,
 * hidden from assistive technology.
 */
import '@/conversation/composer/composer.css';
import '@/ui/controls/bubble.css';
import type { EffectiveTheme } from '@/appearance/applyTheme';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { SendIcon } from '@/ui/icons';

/**
 * The Record type asks for a name for each EffectiveTheme, so adding a theme fails to compile
 * until it is named here.
 */
const names: Readonly<Record<EffectiveTheme, string>> = {
  light: text('light'),
  dark: text('dark'),
};

export function AppearancePreview({ effective }: { effective: EffectiveTheme }) {
  return (
    <div className="look-preview">
      <header>
        <b>{translate('Live preview')}</b>
        {translate(names[effective])}
      </header>
      <div className="bubble bubble-in">{translate('How does this look? ✨')}</div>
      <div className="bubble bubble-out">{translate('Smooth, clear and fully yours. ✨')}</div>
      <div className="composer" aria-hidden="true">
        <span>{translate('Message')}</span>
        <span className="icon-button icon-button-accent">
          <SendIcon size={20} />
        </span>
      </div>
    </div>
  );
}
