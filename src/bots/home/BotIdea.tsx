/*
 * Offers a text field for the idea of a bot, with examples that fill it. The text belongs to the
 * parent: typing and pressing an example both go out through `onChange` and come back as `idea`.
 */
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { writingDirection } from '@/ui/forms/writingDirection';
import { AiIcon } from '@/ui/icons';

/**
 * Held untranslated because the list is built once, when the module loads. `translate` runs at
 * render and again at the press, so the field gets the example in the language of that moment.
 */
const examples = [
  text('Collect customer requests'),
  text('Answer common questions'),
  text('Plan my daily check-in'),
];

interface BotIdeaProps {
  idea: string;
  /**
   * Receives the whole new text, so an example replaces what was typed before.
   */
  onChange: (idea: string) => void;
  /**
   * Carries no text, as the parent already holds it. The button is not tied to the length of the
   * idea, so this is called for an empty one too.
   */
  onBuild: () => void;
}

/** A bot begins with a sentence. */
export function BotIdea({ idea, onChange, onBuild }: BotIdeaProps) {
  useLanguage();
  return (
    <section className="bot-idea" aria-label={translate('Create with AI')}>
      <small>{translate('Create with AI')}</small>
      <h2>{translate('What would make your day easier?')}</h2>
      <p>{translate('Tell us your idea. Turn it into a bot that takes care of the details.')}</p>
      <div className="bot-idea-box">
        <textarea
          dir={writingDirection(idea)}
          aria-label={translate('Describe your bot idea')}
          placeholder={translate(
            'A bot that asks customers what they need and adds their requests to my board…',
          )}
          rows={2}
          maxLength={3000}
          value={idea}
          onChange={({ target }) => onChange(target.value)}
        />
        <div className="bot-idea-foot">
          <small>{translate('No coding needed')}</small>
          <Button leftIcon={<AiIcon />} onClick={onBuild}>
            {translate('Build with AI')}
          </Button>
        </div>
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset cannot scroll sideways everywhere */}
      <div className="bot-idea-examples" role="group" aria-label={translate('Try an idea')}>
        {examples.map((example) => (
          <button key={example} type="button" onClick={() => onChange(translate(example))}>
            {translate(example)}
          </button>
        ))}
      </div>
    </section>
  );
}
