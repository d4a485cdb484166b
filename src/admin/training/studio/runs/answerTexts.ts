/*
 * Turns the figures of a model's answer into text and holds a limit for questions.
 */
import type { ModelAnswer } from '@/contract/training';
import { formatNumber, translate } from '@/i18n/translate';

export const LONGEST_QUESTION = 4000;

/** As people read a short time. */
export const inSeconds = (milliseconds: number) =>
  formatNumber(milliseconds / 1000, { minimumFractionDigits: 1, maximumFractionDigits: 1 });

/**
 * A count of 0 is still shown as a number; only a missing one is unknown.
 */
export const describeTokens = ({ tokens }: ModelAnswer) =>
  tokens === undefined ? translate('Unknown tokens') : translate('{0} tokens', [tokens]);
