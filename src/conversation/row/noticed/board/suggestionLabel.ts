/*
 * Makes the heading of a suggestion by putting the translated kind into a translated phrase, as in
 * “Suggested Deadline”.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import type { BoardAction } from './boardAction';

const kinds: Readonly<Record<BoardAction['kind'], string>> = {
  task: text('Task'),
  deadline: text('Deadline'),
  decision: text('Decision'),
};

export const suggestionLabel = (kind: BoardAction['kind']) =>
  translate('Suggested {0}', [translate(kinds[kind])]);
