import './slider.css';
import type { CSSProperties } from 'react';

export interface RangeSliderProps {
  label: string;
  /** For screen readers, where the label says too little by itself. */
  name?: string;
  value: number;
  /** The value for people. */
  shown: string;
  min: number;
  max: number;
  step?: number;
  /** What the track leads through from the lowest value to the highest, as CSS colours. */
  colors?: readonly string[];
  onChange: (value: number) => void;
}

/** A slider under its name and its value. */
export function RangeSlider(props: RangeSliderProps) {
  const { label, name = label, value, shown, min, max, step = 1, colors, onChange } = props;
  const share = max > min ? Math.max(0, Math.min(1, (value - min) / (max - min))) : 0;
  const track = colors && `linear-gradient(var(--onwards), ${colors.join(', ')})`;
  return (
    <label className="slider">
      {label}
      <output dir="ltr">{shown}</output>
      <input
        type="range"
        aria-label={name}
        aria-valuetext={shown}
        min={min}
        max={max}
        step={step}
        value={value}
        style={{ '--at': `${share * 100}%`, '--track': track } as CSSProperties}
        onChange={({ target }) => onChange(target.valueAsNumber)}
      />
    </label>
  );
}
