import type { BotRunStatus } from '@/contract/bots';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

const words: Readonly<Record<BotRunStatus | 'simulated', string>> = {
  queued: text('queued'),
  running: text('running'),
  sleeping: text('sleeping'),
  awaiting: text('awaiting'),
  succeeded: text('succeeded'),
  failed: text('failed'),
  cancelled: text('cancelled'),
  simulated: text('simulated'),
};

/** Of runs, their steps and what AI builds; the server may know more of them. */
export const statusWord = (status: string): string =>
  translate(Object.hasOwn(words, status) ? words[status as keyof typeof words] : status);
