import { translate } from '@/i18n/translate';

export const deviceName = (device: string) => (device === 'cpu' ? 'CPU' : 'GPU');

export function describeSelection(count: number): string {
  return count === 1
    ? translate('{0} approved example selected', [count])
    : translate('{0} approved examples selected', [count]);
}
