/*
 * Turns codes and counts from training into words for the screen.
 */
import { text } from '@/i18n/text';
import { plural, translate } from '@/i18n/translate';

/**
 * Whatever is not exactly `cpu` is called a GPU.
 */
export const deviceName = (device: string) => (device === 'cpu' ? 'CPU' : 'GPU');

/**
 * A status without an entry is shown with spaces for its underscores, so `waiting_for_model` would
 * read “waiting for model”.
 */
const runStatuses: Readonly<Record<string, string>> = {
  ready: text('ready'),
  active: text('active'),
  queued: text('queued'),
  running: text('running'),
  succeeded: text('succeeded'),
  failed: text('failed'),
  cancelled: text('cancelled'),
  upload_failed: text('upload failed'),
  submission_unknown: text('submission unknown'),
};

/** The server may know more of them. */
export const runStatusName = (status: string): string =>
  translate(runStatuses[status] ?? status.replaceAll('_', ' '));

export const describeSelection = (count: number): string =>
  translate(plural(count, '{0} approved example selected', '{0} approved examples selected'), [
    count,
  ]);
