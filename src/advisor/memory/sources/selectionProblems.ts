/*
 * Holds the messages shown when a selection of conversations cannot be used, and recognises them
 * again by their text. They are thrown as plain errors, so the wording is what tells them apart
 * from other failures.
 */
import { text } from '@/i18n/text';

/** What another choice of conversations helps against. */
export const selectionProblems = {
  closed: text('Allow conversation context in Memory & preferences before using this selection.'),
  empty: text('Allow AI access to the selected conversations in Memory & preferences first.'),
  tooMany: text(
    'This selection exceeds 200 conversations. Choose Groups or a specific conversation.',
  ),
  tooManyToQuote: text(
    'Too many conversations for a useful excerpt. Choose Groups or a specific conversation.',
  ),
  tooLarge: text('Selected context is too large. Choose fewer conversations.'),
  notesTooLarge: text(
    'Memory is too large for this selection. Shorten your notes or select fewer conversations.',
  ),
};

/**
 * Compares whole strings: a message with anything added no longer matches.
 */
const all: ReadonlySet<string> = new Set(Object.values(selectionProblems));

export const isSelectionProblem = (error: string) => all.has(error);
