/*
 * Renders a labelled text area with a count below it; it keeps no text of its own, so the caller
 * must pass back through `value` what `onChange` reports.
 */
import type { ReactNode } from 'react';
import { useLanguage } from '@/i18n/translate';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';

interface CountedTextProps {
  label: string;
  value: string;
  onChange: (value: string) => void;
  rows: number;
  /**
   * Handed on as `maxLength`, which in HTML limits what is typed or pasted, not a longer value set
   * by code.
   */
  longest: number;
  /** Says how much is written. */
  count: ReactNode;
  placeholder?: string;
}

export function CountedText(props: CountedTextProps) {
  const { label, value, onChange, rows, longest, count, placeholder } = props;
  useLanguage();
  return (
    <div className="advisor-text">
      <FormField label={label}>
        <TextArea
          rows={rows}
          maxLength={longest}
          dir={writingDirection(value)}
          placeholder={placeholder}
          value={value}
          onChange={({ target }) => onChange(target.value)}
        />
      </FormField>
      <small>{count}</small>
    </div>
  );
}
