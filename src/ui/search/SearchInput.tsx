/*
 * Wraps `TextInput` for searching: the caller holds the text and gets each change as a plain
 * string instead of an event.
 */
import { TextInput, type TextInputProps } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { SearchIcon } from '@/ui/icons';

interface SearchInputProps extends Omit<TextInputProps, 'value' | 'onChange'> {
  value: string;
  onType: (typed: string) => void;
}

/** For names and user names, which no keyboard should correct. */
export function SearchInput({ value, onType, ...rest }: SearchInputProps) {
  // `rest` comes after the defaults, so a caller may replace the direction or label, but before
  // `value` and `onChange`, which stay fixed.
  return (
    <TextInput
      dir={writingDirection(value)}
      enterKeyHint="search"
      autoCapitalize="none"
      autoComplete="off"
      spellCheck={false}
      aria-label={rest.placeholder}
      leftIcon={<SearchIcon />}
      {...rest}
      value={value}
      onChange={(event) => onType(event.target.value)}
    />
  );
}
