/*
 * Holds the writing styles that can be chosen, and the one that applies when none is stored. The
 * list is kept in English and translated at the time of use.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

interface WritingStyle {
  /** In English, as the instructions. */
  name: string;
  instructions: string;
}

const professional: WritingStyle = {
  name: text('Professional'),
  instructions: text(
    'Clear, structured, professional executive tone (matches the language of the conversation).',
  ),
};

/**
 * Professional comes first and is also what `defaultStyle` returns, so both share one object.
 */
export const writingStyles: readonly WritingStyle[] = [
  professional,
  {
    name: text('Concise'),
    instructions: text(
      'Brief, direct, and practical. Lead with the answer and use the language of the conversation.',
    ),
  },
  {
    name: text('Friendly'),
    instructions: text('Warm, natural, and helpful. Use the language of the conversation.'),
  },
];

/** In the language of the app. */
export const defaultStyle = (): string => translate(professional.instructions);
