/**
 * Draws a labelled checkbox that holds no state: `checked` comes from the caller, and a click on
 * box or words only reports the wanted value through `onChange`.
 */
interface ConsentBoxProps {
  /** What somebody agrees to, translated. */
  children: string;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
}

export function ConsentBox({ children, checked, disabled, onChange }: ConsentBoxProps) {
  return (
    <label className="flex min-h-11 cursor-pointer items-center gap-3 text-sm">
      <input
        type="checkbox"
        className="size-5 shrink-0 accent-accent"
        checked={checked}
        disabled={disabled}
        onChange={({ target }) => onChange(target.checked)}
      />
      {children}
    </label>
  );
}
