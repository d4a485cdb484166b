/*
 * Turns board values, errors and lines of activity into words for the screen. The two maps hold
 * texts that callers still have to translate, while the two functions return the finished wording.
 */
import { isApiError } from '@/api/errors';
import type { BoardColor, BoardTemplate } from '@/contract/boards';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

export const boardColorNames: Readonly<Record<BoardColor, string>> = {
  violet: text('Violet'),
  blue: text('Blue'),
  teal: text('Teal'),
  rose: text('Rose'),
  amber: text('Amber'),
  slate: text('Slate'),
};

export const boardTemplateNames: Readonly<Record<BoardTemplate, string>> = {
  simple: text('Simple board'),
  project: text('Project workflow'),
  weekly: text('Weekly planner'),
};

/** Why a change of a board failed, and what to do now. */
export function describeBoardError(error: unknown): string {
  // An error that did not come from the API, such as a plain `Error`, gets status 0 and no code,
  // so it falls through to the last message.
  const { status, serverCode } = isApiError(error) ? error : { status: 0, serverCode: null };
  if (status === 409) {
    return translate(
      'This board changed. The latest version is loaded. Review your changes and try again.',
    );
  }
  // Comes before the codes, so a 403 with `MEMBER_NOT_FOUND` speaks of permission and not of the
  // username.
  if (status === 403) return translate('You do not have permission to make this change.');
  if (serverCode === 'MEMBER_NOT_FOUND') {
    return translate('No Osmire account has that username.');
  }
  if (serverCode === 'BOARD_NOT_FOUND') {
    return translate('This board is unavailable or you no longer have access.');
  }
  if (status === 400) {
    return translate('Check your entries. A field or board limit was exceeded.');
  }
  return translate('Could not save your changes. Check your connection and try again.');
}

/** The server writes what happened in English. The first line that fits counts. */
const activityLines: readonly (readonly [RegExp, string])[] = [
  [/^added list “(.*)”$/, text('added list “{0}”')],
  [/^added “(.*)”$/, text('added “{0}”')],
  [/^updated list “(.*)”$/, text('updated list “{0}”')],
  [/^updated “(.*)”$/, text('updated “{0}”')],
  [/^moved “(.*)” to “(.*)”$/, text('moved “{0}” to “{1}”')],
  [/^commented on “(.*)”$/, text('commented on “{0}”')],
  [/^attached a link to “(.*)”$/, text('attached a link to “{0}”')],
  [/^removed an attachment from “(.*)”$/, text('removed an attachment from “{0}”')],
];

/**
 * Must equal the line exactly; nothing is filled in here.
 */
const wholeLines: readonly string[] = [text('updated the board'), text('reordered lists')];

export function localizeActivity(line: string): string {
  for (const [pattern, template] of activityLines) {
    // The first group is greedy: “A” to “B” to “Done” splits at the last “ to ”, giving `A” to “B`
    // and `Done`. A dot matches no line break, so a title with one fits no pattern and the line
    // stays in English.
    const match = pattern.exec(line);
    if (match) return translate(template, match.slice(1));
  }
  // Any other line may hold words of people, which must not be taken for a text of the app.
  return wholeLines.includes(line) ? translate(line) : line;
}
