/*
 * Supplies the labelled inputs from which the step forms are built: text, code, number, choice,
 * and a picker for placeholders. Text, code and number fields are given a config name and use the
 * step field context to read their value and write each keystroke back. The choice and the picker
 * know nothing of the step; they work through props and are memoised, which helps only if the
 * caller passes the same lists and functions again.
 */
import { memo, type ReactNode, useId, useLayoutEffect, useRef, useState } from 'react';
import type { WorkflowVariable } from '@/bots/workflow/steps';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { asciiDigits } from '@/lib/asciiDigits';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { BracesIcon } from '@/ui/icons';
import { useLatest } from '@/ui/useLatest';
import { useStepFields } from './stepFieldContext';

/**
 * The limit for a text field that names none, such as the message of a reply.
 */
const LONGEST_TEXT = 4000;

interface ValuePickerProps {
  label: string;
  variables: readonly WorkflowVariable[];
  disabled: boolean;
  /** Gets the placeholder; the same one always. */
  onPick: (placeholder: string) => void;
}

/** Some 50 entries, which stay as they are while somebody types. */
export const ValuePicker = memo(function ValuePicker(props: ValuePickerProps) {
  const { label, variables, disabled, onPick } = props;
  // The memo lets a redraw of the parent pass by, so the picker follows the language itself.
  useLanguage();
  // The select is held at the empty value and falls back to its first line after each pick. The
  // same value can thus be picked twice in a row, and each pick fires a change. The path
  // steps.a.value is handed on as {{steps.a.value}}.
  return (
    <span className="value-picker">
      <BracesIcon size={15} />
      <select
        aria-label={label}
        value=""
        disabled={disabled}
        onChange={({ target }) => onPick(`{{${target.value}}}`)}
      >
        <option value="">{translate('Insert a value')}</option>
        {variables.map(({ path, label: name }, place) => (
          // Two steps may save under one name.
          // biome-ignore lint/suspicious/noArrayIndexKey: see above
          <option key={place} value={path}>
            {name}
          </option>
        ))}
      </select>
    </span>
  );
});

interface TextFieldProps {
  /** In the language of the app. */
  label: string;
  /** Where the step keeps it. */
  name: string;
  maxLength?: number;
  /**
   * One line gives an input, three give a text area of that height.
   */
  lines?: 1 | 3;
  /** Whether values of the conversation can be inserted. */
  takesValues?: boolean;
  hint?: ReactNode;
}

export function TextField(props: TextFieldProps) {
  const { label, name, maxLength = LONGEST_TEXT, lines = 1, takesValues = false, hint } = props;
  const { textOf, change, variables, readOnly } = useStepFields();
  // Ties the label to the field, and the field to its hint.
  const id = useId();
  const value = textOf(name);
  // The placeholder goes to the end of the text, wherever the cursor stands.
  const insert = useLatest((placeholder: string) => change({ [name]: value + placeholder }));
  // Shared by the input and the text area. The handler asks only for target.value, so its type
  // fits both. The direction follows what is written, not the language of the app.
  const field = {
    id,
    value,
    maxLength,
    dir: writingDirection(value),
    disabled: readOnly,
    'aria-describedby': hint ? `${id}-hint` : undefined,
    onChange: ({ target }: { target: { value: string } }) => change({ [name]: target.value }),
  };
  // The picker stands beside the label and not inside it, otherwise its options would become part
  // of the field's name.
  return (
    <div className="form-field">
      <div className="with-picker">
        <label htmlFor={id} className="form-label">
          {label}
        </label>
        {takesValues && (
          <ValuePicker
            label={translate('Insert value into {0}', [label])}
            variables={variables}
            disabled={readOnly}
            onPick={insert}
          />
        )}
      </div>
      {lines === 1 ? <TextInput {...field} /> : <TextArea {...field} rows={lines} />}
      {hint && (
        <p id={`${id}-hint`} className="form-detail">
          {hint}
        </p>
      )}
    </div>
  );
}

/**
 * Code reads from left to right in any language, so the direction is fixed. Capitals, correction
 * and spelling help are off because they would change or underline code, and long lines scroll
 * instead of wrapping.
 */
export function CodeField({ label, name }: { label: string; name: string }) {
  const { textOf, change, readOnly } = useStepFields();
  return (
    <FormField label={label}>
      <TextArea
        className="code-field"
        dir="ltr"
        rows={8}
        wrap="off"
        spellCheck={false}
        autoCapitalize="none"
        autoCorrect="off"
        autoComplete="off"
        value={textOf(name)}
        maxLength={6000}
        disabled={readOnly}
        onChange={({ target }) => change({ [name]: target.value })}
      />
    </FormField>
  );
}

/** The value of an option, and its words in the language of the app. */
export type Option = readonly [value: string, label: string];

interface ChoiceFieldProps {
  label: string;
  value: string;
  options: readonly Option[];
  onChange: (value: string) => void;
  disabled?: boolean;
}

/**
 * Next steps pass options and a handler that keep their identity, so the memo spares them. A
 * caller that builds either one inline is drawn again each time.
 */
export const ChoiceField = memo(function ChoiceField(props: ChoiceFieldProps) {
  const { label, value, options, onChange, disabled } = props;
  return (
    <FormField label={label}>
      <select
        className="field"
        value={value}
        disabled={disabled}
        onChange={({ target }) => onChange(target.value)}
      >
        {options.map(([key, name], place) => (
          // Two steps may save under one name.
          // biome-ignore lint/suspicious/noArrayIndexKey: see above
          <option key={place} value={key}>
            {name}
          </option>
        ))}
      </select>
    </FormField>
  );
});

interface NumberFieldProps {
  label: string;
  name: string;
  /** Shown while no number is stored. */
  fallback: number;
  min: number;
  max: number;
  note: string;
}

/** An emptied field shows its default again, selected: what is typed next takes its place. */
export function NumberField({ label, name, fallback, min, max, note }: NumberFieldProps) {
  const { textOf, change, readOnly } = useStepFields();
  const field = useRef<HTMLInputElement>(null);
  // Counts instead of holding a flag: a second emptying must also be a new value, or the effect
  // would not run again.
  const [emptied, setEmptied] = useState(0);
  // Runs once the default is in the field and before the browser paints. The zero at the start
  // keeps the field from being selected when it first appears.
  useLayoutEffect(() => {
    if (emptied > 0) field.current?.select();
  }, [emptied]);
  // An empty text, a zero and anything that is not a number all give the fallback, so a stored 0
  // is shown as 60 where the fallback is 60.
  const value = Number(textOf(name)) || fallback;
  // Grouping is off, so 10080 is not shown with a separator that would then stand among the typed
  // digits.
  return (
    <FormField label={label} hint={note}>
      <TextInput
        ref={field}
        inputMode="numeric"
        autoComplete="off"
        value={formatNumber(value, { useGrouping: false })}
        // The server decides; this only shows it early.
        aria-invalid={value < min || value > max || undefined}
        disabled={readOnly}
        onChange={({ target }) => {
          // Takes at most nine characters. An emptied field gives Number(''), which is 0: this is
          // stored, the fallback 60 appears selected, and typing 5 then gives 5 and not 605.
          const typed = Number(asciiDigits(target.value).slice(0, 9));
          change({ [name]: typed });
          if (typed === 0) setEmptied((times) => times + 1);
        }}
      />
    </FormField>
  );
}
