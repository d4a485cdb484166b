import type { EditTextLabel, MediaEdits } from './mediaEdits';

const MOST_TEXTS = 12;

/** What stands in the field for words on the picture. */
export interface TypedText extends Pick<EditTextLabel, 'size'> {
  value: string;
}

export const noTypedText: TypedText = { value: '', size: 0.07 };

/** The same edits where there is nothing to add, or no room for it. */
export function addTypedText(edits: MediaEdits, typed: TypedText, color: string): MediaEdits {
  const value = typed.value.trim();
  if (value === '' || edits.texts.length >= MOST_TEXTS) return edits;
  const label: EditTextLabel = { value, x: 0.5, y: 0.5, size: typed.size, color };
  return { ...edits, texts: [...edits.texts, label] };
}
