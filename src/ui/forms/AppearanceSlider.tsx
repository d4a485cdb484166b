/*
 * Rounds the value for the text alone, so 7.6 with `px` reads as 8px while the slider keeps 7.6.
 */
import { localDigits, useLanguage } from '@/i18n/translate';
import { RangeSlider, type RangeSliderProps } from './RangeSlider';

interface AppearanceSliderProps extends Omit<RangeSliderProps, 'shown' | 'step'> {
  /** Behind the number, such as `px`. */
  suffix: string;
}

export function AppearanceSlider({ suffix, ...slider }: AppearanceSliderProps) {
  useLanguage();
  return <RangeSlider {...slider} shown={localDigits(`${Math.round(slider.value)}${suffix}`)} />;
}
