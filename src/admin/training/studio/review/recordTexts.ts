/*
 * Holds the wording for review statuses, quality and message roles, which components pass to
 * translate when they render.
 */
import type { ReviewStatus, TrainingMessage } from '@/contract/training';
import { text } from '@/i18n/text';

export const statusLabels: Readonly<Record<ReviewStatus, string>> = {
  pending: text('Needs review'),
  approved: text('Approved'),
  rejected: text('Not approved'),
};

/** From 1 to 5. */
export const qualityLabels = [
  text('1 · Poor'),
  text('2 · Needs work'),
  text('3 · Useful'),
  text('4 · Very useful'),
  text('5 · Excellent'),
];

/**
 * The type demands a label for each role; Revisions still falls back to the bare role.
 */
export const roleLabels: Readonly<Record<TrainingMessage['role'], string>> = {
  system: text('Instructions for the AI (advanced)'),
  user: text('Question someone might ask'),
  assistant: text('The answer AI should learn'),
};
