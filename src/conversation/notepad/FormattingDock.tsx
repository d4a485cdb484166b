/*
 * Offers Markdown formats for a text field, as buttons and as keyboard shortcuts. Each format is a
 * function from the text and its selection to a new text and selection, and applyFormat carries
 * one over to the field. The tables below hold these functions, so a button and its shortcut do
 * the same.
 */
import type { ReactNode, RefObject } from 'react';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { editFieldText } from '@/ui/forms/editFieldText';
import {
  BoldIcon,
  ChecklistIcon,
  CodeIcon,
  HeadingIcon,
  ItalicIcon,
  LinkIcon,
  ListIcon,
} from '@/ui/icons';
import { type FieldText, prefixLines, wrapSelection } from './noteFormatting';

type Format = (field: FieldText) => FieldText;

/**
 * With one argument the same mark goes on both sides, as ** does for bold. The placeholder is
 * translated on use, not at load.
 */
const wrap =
  (before: string, after = before, placeholder = 'text'): Format =>
  (field) =>
    wrapSelection(field, before, after, translate(placeholder));
const prefix =
  (characters: string): Format =>
  (field) =>
    prefixLines(field, characters);

/**
 * The shortcuts below reach into this table by position: row 0, 1 and 3, column 3. Moving a row or
 * a column would bind the keys to something else.
 */
const inline = [
  [text('Bold'), text('Bold (Ctrl/Cmd+B)'), BoldIcon, wrap('**')],
  [text('Italic'), text('Italic (Ctrl/Cmd+I)'), ItalicIcon, wrap('*')],
  [text('Inline code'), '', CodeIcon, wrap('`')],
  [text('Insert link'), '', LinkIcon, wrap('[', '](https://example.org)', text('link text'))],
] as const;

const lines = [
  [text('Insert heading'), HeadingIcon, prefix('## ')],
  [text('Insert bullet list'), ListIcon, prefix('- ')],
  [text('Insert checklist'), ChecklistIcon, prefix('- [ ] ')],
] as const;

/** By the place of the key, which is the same on a Persian keyboard. */
const shortcuts: Readonly<Record<string, Format>> = {
  KeyB: inline[0][3],
  KeyI: inline[1][3],
  KeyK: inline[3][3],
};

/**
 * Reads text and selection from the element itself, so they are those of the moment of the press.
 * The result goes along twice: its text, and the whole as the new selection.
 */
function applyFormat(field: HTMLTextAreaElement, format: Format): void {
  const { value, selectionStart, selectionEnd } = field;
  const edited = format({ text: value, start: selectionStart, end: selectionEnd });
  editFieldText(field, edited.text, edited);
}

/** Gives whether the keys meant a format. */
export function formatByKeys(event: {
  code: string;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  currentTarget: HTMLTextAreaElement;
}): boolean {
  const { code, ctrlKey, metaKey, altKey, shiftKey, currentTarget } = event;
  // Alt is ruled out also because AltGr can arrive as Ctrl with Alt, and it types characters on
  // many keyboards.
  const format = (ctrlKey || metaKey) && !altKey && !shiftKey ? shortcuts[code] : undefined;
  if (format) applyFormat(currentTarget, format);
  // The caller uses this to hold back what the browser would do with the same keys.
  return format !== undefined;
}

interface FormattingDockProps {
  /** Empty while the text is only read. */
  field: RefObject<HTMLTextAreaElement | null>;
  /**
   * When false, the inline formats disappear and the line formats stay visible but disabled.
   */
  isWriting: boolean;
  children: ReactNode;
}

export function FormattingDock({ field, isWriting, children }: FormattingDockProps) {
  // The field is looked up on the press, not on rendering, as the textarea comes and goes with the
  // view. Without one nothing happens.
  const apply = (format: Format) => () => field.current && applyFormat(field.current, format);
  return (
    <div className="note-dock">
      {isWriting && (
        <fieldset aria-label={translate('Markdown formatting')}>
          {inline.map(([label, tip, Icon, format]) => (
            <IconButton
              key={label}
              size="lg"
              label={translate(label)}
              title={translate(tip || label)}
              onClick={apply(format)}
            >
              <Icon />
            </IconButton>
          ))}
          <small className="note-format-hint">{translate('Format your selection')}</small>
        </fieldset>
      )}
      {lines.map(([label, Icon, format]) => (
        <IconButton
          key={label}
          size="lg"
          label={translate(label)}
          disabled={!isWriting}
          onClick={apply(format)}
        >
          <Icon />
        </IconButton>
      ))}
      {children}
    </div>
  );
}
