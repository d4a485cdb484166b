import { translate } from '@/i18n/translate';

/** One reminder says itself what it is about. */
export const dueTitle = (due: readonly { title: string }[]): string =>
  due.length === 1 && due[0] ? due[0].title : translate('{0} reminders are due', [due.length]);
