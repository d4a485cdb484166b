import './slider.css';
import type { CSSProperties } from 'react';
import { formatNumber, useLanguage } from '@/i18n/translate';

export interface AppearanceSliderProps {
  label: string;
  value: number;
  min: number;
  max: number;
  /** Behind the number, such as `px`. */
  suffix: string;
  onChange: (value: number) => void;
}

export function AppearanceSlider(props: AppearanceSliderProps) {
  const { label, value, min, max, suffix, onChange } = props;
  useLanguage();
  const shown = `${formatNumber(Math.round(value))}${suffix}`;
  const style = { '--at': `${((value - min) / (max - min)) * 100}%` } as CSSProperties;
  return (
    <label className="slider">
      {label}
      <output dir="ltr">{shown}</output>
      <input
        type="range"
        aria-label={label}
        aria-valuetext={shown}
        min={min}
        max={max}
        value={value}
        style={style}
        onChange={({ target }) => onChange(target.valueAsNumber)}
      />
    </label>
  );
}
