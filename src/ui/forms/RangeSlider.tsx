import './slider.css';
import type { CSSProperties } from 'react';

export interface RangeSliderProps {
  label: string;
  value: number;
  /** The value for people. */
  shown: string;
  min: number;
  max: number;
  step?: number;
  onChange: (value: number) => void;
}

/** A slider under its name and its value. */
export function RangeSlider(props: RangeSliderProps) {
  const { label, value, shown, min, max, step = 1, onChange } = props;
  const share = max > min ? Math.max(0, Math.min(1, (value - min) / (max - min))) : 0;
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
        step={step}
        value={value}
        style={{ '--at': `${share * 100}%` } as CSSProperties}
        onChange={({ target }) => onChange(target.valueAsNumber)}
      />
    </label>
  );
}
