import { translate } from '@/i18n/translate';

export const savedMessagesText = (count: number) =>
  count === 1
    ? translate('{0} saved direct message', [count])
    : translate('{0} saved direct messages', [count]);
