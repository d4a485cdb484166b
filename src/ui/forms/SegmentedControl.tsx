import { translate, useLanguage } from '@/i18n/translate';
import type { IconComponent } from '@/ui/icons';

export interface Segment<Key extends string> {
  key: Key;
  /** In English, as the hint. */
  label: string;
  hint?: string;
  Icon?: IconComponent;
}

interface SegmentedControlProps<Key extends string> {
  /** Names the choice for screen readers. */
  label: string;
  options: readonly Segment<Key>[];
  /** Null while none of them holds. */
  value: Key | null;
  onChange: (key: Key) => void;
  disabled?: boolean;
}

/** One of a few short answers. */
export function SegmentedControl<Key extends string>(props: SegmentedControlProps<Key>) {
  const { label, options, value, onChange, disabled = false } = props;
  useLanguage();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be a flex container everywhere
    <div className="tab-bar" role="group" aria-label={label}>
      {options.map(({ key, label: name, hint, Icon }) => (
        <button
          key={key}
          type="button"
          className="tab"
          aria-pressed={key === value}
          disabled={disabled}
          onClick={() => onChange(key)}
        >
          {Icon && <Icon size={16} />}
          <span className={hint && 'py-1.5'}>
            {translate(name)}
            {hint && <small className="block font-normal text-xs">{translate(hint)}</small>}
          </span>
        </button>
      ))}
    </div>
  );
}
