import { formatNumber, useLanguage } from '@/i18n/translate';
import { RangeSlider } from './RangeSlider';

export interface AppearanceSliderProps {
  label: string;
  value: number;
  min: number;
  max: number;
  /** Behind the number, such as `px`. */
  suffix: string;
  onChange: (value: number) => void;
}

export function AppearanceSlider({ suffix, ...slider }: AppearanceSliderProps) {
  useLanguage();
  return <RangeSlider {...slider} shown={`${formatNumber(Math.round(slider.value))}${suffix}`} />;
}
