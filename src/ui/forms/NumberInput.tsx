import { useLayoutEffect, useRef, useState } from 'react';
import { formatNumber, translate } from '@/i18n/translate';
import { withAsciiDigits } from '@/lib/asciiDigits';
import { TextInput, type TextInputProps } from './TextInput';

/** Persian keyboards type their own digits, decimal sign and minus. Not a number when it is none. */
function readNumber(typed: string): number {
  const text = withAsciiDigits(typed)
    .replaceAll('٫', '.')
    .replaceAll('−', '-')
    .replace(/[\s,٬\u200e\u200f]/g, '');
  return text === '' ? Number.NaN : Number(text);
}

const numberText = (value: number): string =>
  Number.isNaN(value) ? '' : formatNumber(value, { useGrouping: false, maximumFractionDigits: 20 });

interface NumberInputProps extends Omit<TextInputProps, 'value' | 'onChange' | 'min' | 'max'> {
  /** Not a number while none is typed. */
  value: number;
  onChange: (value: number) => void;
  min: number;
  max: number;
  isWhole?: boolean;
}

/** A required number in the digits of either language, which the browser's own field for numbers does not take. */
export function NumberInput(props: NumberInputProps) {
  const { value, onChange, min, max, isWhole = false, ...rest } = props;
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState({ text: numberText(value), value });
  // Somebody else has filled the field.
  if (!Object.is(typed.value, value)) setTyped({ text: numberText(value), value });

  const isValid = value >= min && value <= max && (!isWhole || Number.isInteger(value));
  const problem = isValid
    ? ''
    : translate('Enter a number from {0} to {1}.', [formatNumber(min), formatNumber(max)]);
  useLayoutEffect(() => field.current?.setCustomValidity(problem), [problem]);

  return (
    <TextInput
      {...rest}
      ref={field}
      // The keypad for decimals has no minus.
      inputMode={min < 0 ? 'text' : 'decimal'}
      autoComplete="off"
      value={typed.text}
      // Who presses before a 0 and types 80 means 80, not 800.
      onClick={({ currentTarget }) => value === 0 && currentTarget.select()}
      onChange={({ target }) => {
        const next = readNumber(target.value);
        setTyped({ text: target.value, value: next });
        onChange(next);
      }}
    />
  );
}
