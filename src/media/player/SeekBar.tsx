import type { CSSProperties, KeyboardEvent } from 'react';
import { classNames } from '@/ui/classNames';
import './seekBar.css';

const KEY_STEP = 5;

interface SeekBarProps {
  label: string;
  value: number;
  /** 0 while it is not known. */
  max: number;
  valueText?: string;
  /** How much has been loaded, as a fraction. */
  loaded?: number;
  /** What an arrow key moves it by. */
  keyStep?: number;
  /** Where it begins. */
  dir?: 'ltr' | 'rtl';
  className?: string;
  onSeek: (value: number) => void;
}

/** A line to press, drag or move by keys. Unless told otherwise it runs from left to right in every language, as players do. */
export function SeekBar(props: SeekBarProps) {
  const { label, value, max, valueText, loaded = 0, keyStep = KEY_STEP, className, onSeek } = props;
  const { dir = 'ltr' } = props;
  const toRight = dir === 'ltr' ? keyStep : -keyStep;
  const keys: Partial<Record<string, number>> = {
    ArrowRight: value + toRight,
    ArrowUp: value + keyStep,
    ArrowLeft: value - toRight,
    ArrowDown: value - keyStep,
    Home: 0,
    End: max,
  };
  function onKeyDown(event: KeyboardEvent) {
    const target = keys[event.key];
    if (target === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    onSeek(Math.min(max, Math.max(0, target)));
  }
  const percent = (fraction: number) => `${Math.min(100, Math.max(0, fraction * 100))}%`;
  return (
    <input
      type="range"
      dir={dir}
      className={classNames('seek-bar', className)}
      style={
        {
          '--at': percent(max > 0 ? value / max : 0),
          '--loaded': percent(loaded),
        } as CSSProperties
      }
      aria-label={label}
      aria-valuetext={valueText}
      min={0}
      max={max || 1}
      step="any"
      value={max > 0 ? Math.min(value, max) : 0}
      disabled={max === 0}
      onChange={({ currentTarget }) => onSeek(Number(currentTarget.value))}
      onKeyDown={onKeyDown}
    />
  );
}
