import { writingDirection } from '@/ui/forms/writingDirection';

/** A field whose words the formatting buttons work on. It grows with its text, also when that is one long line. */
export function ArticleTextField({
  className,
  placeholder,
  rows = 1,
  isOneLine = false,
  value,
  onChange,
}: {
  className: string;
  placeholder: string;
  rows?: number;
  isOneLine?: boolean;
  value: string;
  onChange: (value: string) => void;
}) {
  return (
    <textarea
      data-formatted
      className={className}
      dir={writingDirection(value)}
      rows={isOneLine ? 1 : rows}
      placeholder={placeholder}
      aria-label={placeholder}
      value={value}
      onChange={({ target }) =>
        onChange(isOneLine ? target.value.replace(/\s*\n\s*/g, ' ') : target.value)
      }
      onKeyDown={(event) => {
        if (isOneLine && event.key === 'Enter') event.preventDefault();
      }}
    />
  );
}
