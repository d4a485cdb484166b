import { plural, translate } from '@/i18n/translate';

export const deviceName = (device: string) => (device === 'cpu' ? 'CPU' : 'GPU');

export const describeSelection = (count: number): string =>
  translate(plural(count, '{0} approved example selected', '{0} approved examples selected'), [
    count,
  ]);
