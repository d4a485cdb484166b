/*
 * Shows one string of digits, owned by the parent, as a row of boxes. Typing, deleting and pasting
 * are worked out by the codeDigits functions, which return the new digits and the box to focus, or
 * null for no change. All these edits pass through apply, which moves the focus, tells the parent
 * and reports a full code.
 */
import { type ClipboardEvent, type KeyboardEvent, useEffect, useRef } from 'react';
import { type CodeEdit, deleteDigit, pasteDigits, typeDigits } from '@/account/password/codeDigits';
import { translate, useLanguage } from '@/i18n/translate';
import { TextInput } from '@/ui/forms/TextInput';

interface CodeInputProps {
  value: string;
  onChange: (digits: string) => void;
  onComplete?: (code: string) => void;
  length?: number;
  invalid?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
}

export function CodeInput({
  value,
  onChange,
  onComplete,
  length = 6,
  invalid = false,
  disabled = false,
  autoFocus = false,
}: CodeInputProps) {
  useLanguage();
  // The inputs by place, for moving the focus. React sets an entry to null when its box unmounts,
  // hence the optional calls.
  const boxes = useRef<(HTMLInputElement | null)[]>([]);

  // Also after a refused code: the boxes were disabled meanwhile and have lost the focus.
  useEffect(() => {
    if (autoFocus && !disabled) boxes.current[0]?.focus();
  }, [autoFocus, disabled]);

  // With six boxes, an edit that leaves five digits calls onChange alone; one that leaves six
  // calls onChange and then onComplete. The code is passed as an argument because the value prop
  // still holds the digits from before the edit.
  const apply = (edit: CodeEdit | null) => {
    if (edit === null) return;
    boxes.current[edit.focus]?.focus();
    onChange(edit.digits);
    if (edit.digits.length !== length) return;
    // Takes the focus out of the row if it ended in the last box, so that a touch keyboard can
    // close.
    boxes.current[length - 1]?.blur();
    onComplete?.(edit.digits);
  };

  const onKeyDown = (event: KeyboardEvent, box: number) => {
    if (event.key === 'Backspace') {
      // Otherwise the browser would empty the box as well, and the change event would delete a
      // second time.
      event.preventDefault();
      apply(deleteDigit(value, length, box));
    } else if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') {
      event.preventDefault();
      const next = box + (event.key === 'ArrowLeft' ? -1 : 1);
      // Stays within the row: of six boxes, right from box 5 gives 6 and is held at 5, left from
      // box 0 gives -1 and is held at 0.
      boxes.current[Math.max(0, Math.min(next, length - 1))]?.focus();
    }
  };

  const onPaste = (event: ClipboardEvent) => {
    // Keeps the pasted text from also reaching the box as typed input.
    event.preventDefault();
    apply(pasteDigits(length, event.clipboardData.getData('text')));
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a legend and a look of its own
    <div
      role="group"
      aria-label={translate('{0}-digit verification code', [length])}
      dir="ltr"
      className="flex justify-center gap-2 sm:gap-2.5"
      onPaste={onPaste}
    >
      {Array.from({ length }, (_, box) => (
        <TextInput
          // biome-ignore lint/suspicious/noArrayIndexKey: a box is its place
          key={box}
          ref={(element) => {
            boxes.current[box] = element;
          }}
          className="min-w-0 max-w-12 flex-1 text-center font-semibold text-xl tabular-nums"
          inputMode="numeric"
          autoComplete={box === 0 ? 'one-time-code' : 'off'}
          maxLength={length}
          aria-label={translate('Digit {0}', [box + 1])}
          invalid={invalid}
          disabled={disabled}
          value={value[box] ?? ''}
          onFocus={(event) => event.currentTarget.select()}
          onChange={({ currentTarget: { value: typed } }) =>
            // Some touch keyboards tell of a deletion only by the emptied field.
            apply(
              typed === ''
                ? deleteDigit(value, length, box)
                : typeDigits(value, length, box, typed),
            )
          }
          onKeyDown={(event) => onKeyDown(event, box)}
        />
      ))}
    </div>
  );
}
