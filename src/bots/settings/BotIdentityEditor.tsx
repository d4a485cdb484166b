/*
 * Renders the form for a bot's name, description, photo, introduction, category and color, with a
 * preview drawn from the same values. The form is controlled: it keeps no draft of its own, so an
 * edit shows once the parent passes new props. Name and description are reported through their own
 * callbacks. The rest belongs to the appearance and goes through change, which merges one part
 * into the latest appearance and reports the whole.
 */
import './botSettings.css';
import '@/ui/forms/swatches.css';
import { useLayoutEffect, useRef } from 'react';
import { type BotAppearance, type BotColor, botCategories, botColors } from '@/contract/bots';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { BotAvatar, botProfileColors } from '@/messaging/bots/BotAvatar';
import { botCategoryLabels } from '@/messaging/bots/botTexts';
import { FormField } from '@/ui/forms/FormField';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { CheckIcon } from '@/ui/icons';
import { BotPhotoField } from './BotPhotoField';

/**
 * Serves both as the limit of the field and as the number in its hint, so the two cannot drift
 * apart. The counter uses string length, which counts UTF-16 units, so a single emoji may take two
 * or more of the 280.
 */
const MOST_INTRO = 280;

/**
 * The Record type demands an entry for each BotColor, so a color added to the contract does not
 * compile until it is named here. The swatches show no words, which makes these names their only
 * label for screen readers. They are translated during rendering, since this object is built just
 * once, when the module loads.
 */
const colorNames: Readonly<Record<BotColor, string>> = {
  blue: text('Blue'),
  mint: text('Mint'),
  violet: text('Violet'),
  rose: text('Rose'),
  amber: text('Amber'),
  slate: text('Slate'),
};

/**
 * onAppearanceChange receives a complete appearance, not just the changed part, so the parent can
 * store it as it comes. readOnly disables the text fields, the category, the swatches and the
 * photo buttons alike.
 */
interface BotIdentityEditorProps {
  name: string;
  description: string;
  appearance: BotAppearance;
  onNameChange: (name: string) => void;
  onDescriptionChange: (description: string) => void;
  onAppearanceChange: (appearance: BotAppearance) => void;
  readOnly: boolean;
}

/** What people see of a bot before and while they talk to it. Nothing is saved here. */
export function BotIdentityEditor(props: BotIdentityEditorProps) {
  const { name, description, appearance, onNameChange, onDescriptionChange, readOnly } = props;
  useLanguage();
  // A photo takes a while to prepare: the colour chosen meanwhile stays.
  const latest = useRef(props);
  // Without a dependency list this runs after each commit, so the ref holds the props last
  // rendered. A layout effect does so before the browser paints, and thus before anyone can act on
  // the new screen.
  useLayoutEffect(() => {
    latest.current = props;
  });
  // Takes both the appearance and the callback from the ref, not from the render that created this
  // function. Say a photo is chosen while the color is blue, and mint is picked before it is
  // ready: the photo's callback comes from the blue render, but the ref already holds mint, so the
  // result is mint with the new photo. Spreading props.appearance instead would bring blue back. A
  // change builds on the one before it once the parent has rendered that one.
  function change(part: Partial<BotAppearance>) {
    const current = latest.current;
    current.onAppearanceChange({ ...current.appearance, ...part });
  }
  // These values are for display only; edits start from the ref in change.
  const { intro, category, color } = appearance;
  return (
    <SettingsSection
      title={translate('Bot identity')}
      description={translate('Make your bot recognizable in search, profiles and conversations.')}
    >
      <BotPhotoField
        name={name}
        appearance={appearance}
        readOnly={readOnly}
        onChange={(avatar) => change({ avatar })}
      />
      <div className="bot-fields">
        <FormField label={translate('Bot name')}>
          <TextInput
            dir={writingDirection(name)}
            value={name}
            maxLength={80}
            disabled={readOnly}
            onChange={({ target }) => onNameChange(target.value)}
          />
        </FormField>
        <FormField label={translate('Category')}>
          <select
            className="field"
            value={category}
            disabled={readOnly}
            onChange={({ target }) =>
              change({ category: target.value as BotAppearance['category'] })
            }
          >
            {botCategories.map((one) => (
              <option key={one} value={one}>
                {translate(botCategoryLabels[one])}
              </option>
            ))}
          </select>
        </FormField>
      </div>
      <FormField
        label={translate('About this bot')}
        hint={translate('Shown on the profile and in search results.')}
      >
        <TextArea
          dir={writingDirection(description)}
          rows={3}
          maxLength={1000}
          placeholder={translate('What can people do with your bot?')}
          value={description}
          disabled={readOnly}
          onChange={({ target }) => onDescriptionChange(target.value)}
        />
      </FormField>
      <FormField
        label={translate('Welcome introduction')}
        hint={`${translate('Shown before someone starts a conversation.')} · ${formatNumber(intro.length)}/${formatNumber(MOST_INTRO)}`}
      >
        <TextArea
          dir={writingDirection(intro)}
          rows={2}
          maxLength={MOST_INTRO}
          placeholder={translate('Hi! I can help you get things done. Where should we start?')}
          value={intro}
          disabled={readOnly}
          onChange={({ target }) => change({ intro: target.value })}
        />
      </FormField>
      <fieldset className="bot-colors">
        <legend className="form-label">{translate('Profile color')}</legend>
        <div className="swatches">
          {botColors.map((one) => (
            <button
              key={one}
              type="button"
              className="swatch"
              style={{ color: botProfileColors[one] }}
              aria-label={translate(colorNames[one])}
              aria-pressed={one === color}
              disabled={readOnly}
              onClick={() => change({ color: one })}
            >
              {one === color && <CheckIcon size={17} strokeWidth={3} />}
            </button>
          ))}
        </div>
      </fieldset>
      <div className="bot-preview">
        <small>{translate('Profile preview')}</small>
        <BotAvatar bot={{ name, appearance }} size={56} />
        <b dir="auto">{name || translate('Bot')}</b>
        <p dir="auto">
          {intro || description || translate('A little help, one conversation away.')}
        </p>
      </div>
    </SettingsSection>
  );
}
