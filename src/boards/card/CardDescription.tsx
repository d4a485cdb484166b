/*
 * Edits a card's description as Markdown source, or shows it rendered. Only the choice between the
 * two is kept here. The text lives in `fields` and goes out through `change`, so the preview,
 * which takes the text area off the page, loses nothing.
 */
import { useId, useState } from 'react';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { CardPart } from './CardPart';
import type { CardPartProps } from './cardFields';

const LONGEST_DESCRIPTION = 12_000;

export function CardDescription({ fields: { description }, change, editable }: CardPartProps) {
  useLanguage();
  // Ties the note below to the text area, so that a screen reader can read out the format and the
  // length with the field.
  const noteId = useId();
  const [isPreview, setPreview] = useState(false);
  // Counts UTF-16 units, as `maxLength` does, so the note is at its limit just when the field
  // takes no more. Many an emoji therefore counts as 2.
  const length = formatNumber(description.length, { useGrouping: false });
  const longest = formatNumber(LONGEST_DESCRIPTION, { useGrouping: false });
  return (
    <CardPart
      title={translate('Description')}
      aside={
        <button
          type="button"
          className="card-text-button"
          aria-pressed={isPreview}
          onClick={() => setPreview(!isPreview)}
        >
          {translate(isPreview ? 'Edit' : 'Preview')}
        </button>
      }
    >
      {!isPreview && (
        <TextArea
          rows={4}
          className="card-description"
          disabled={!editable}
          maxLength={LONGEST_DESCRIPTION}
          dir={writingDirection(description)}
          aria-label={translate('Description')}
          aria-describedby={noteId}
          placeholder={translate('Add the details, a little context, or a big idea…')}
          value={description}
          onChange={({ target }) => change({ description: target.value })}
        />
      )}
      {isPreview && description !== '' && (
        <LazyMarkdownReader document content={description} allowRemoteImages={false} />
      )}
      {isPreview && description === '' && (
        <p className="card-hint">{translate('No description yet.')}</p>
      )}
      <p id={noteId} className="card-fine">
        <span>{translate('Markdown formatted text')}</span>
        <span>{`${length}/${longest}`}</span>
      </p>
    </CardPart>
  );
}
