/*
 * Words the number of saved messages: 1 takes the singular, 2 the plural.
 */
import { plural, translate } from '@/i18n/translate';

export const savedMessagesText = (count: number) =>
  translate(plural(count, '{0} saved direct message', '{0} saved direct messages'), [count]);
