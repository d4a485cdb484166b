/**
 * Draws a progress bar whose filled part is value / max wide, so 30 of 100 gives 30%; it clamps
 * nothing.
 */
interface BarProps {
  label: string;
  value: number;
  max: number;
}

export function Bar({ label, value, max }: BarProps) {
  return (
    <div
      className="pet-track"
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={max}
      aria-valuenow={value}
    >
      <span style={{ inlineSize: `${(value / max) * 100}%` }} />
    </div>
  );
}
