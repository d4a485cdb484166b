/*
 * Draws one encryption mode as a pressable card with a title, bullet points and an optional badge.
 * It keeps no selection itself: the parent passes isSelected, and a press calls onSelect and
 * relies on the new value coming back down.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { Badge } from '@/ui/controls/Badge';
import { CheckIcon, type IconComponent } from '@/ui/icons';

interface SecurityModeOptionProps {
  Icon: IconComponent;
  title: string;
  /**
   * The texts also serve as list keys, so they must differ within one card.
   */
  points: readonly string[];
  isSelected: boolean;
  isRecommended?: boolean;
  onSelect: () => void;
}

/**
 * The card is a plain button and not a submit button, so choosing it inside a form does not submit
 * that form. Pressing a card that is already selected calls onSelect again; it does not switch the
 * choice off.
 */
export function SecurityModeOption({
  Icon,
  title,
  points,
  isSelected,
  isRecommended = false,
  onSelect,
}: SecurityModeOptionProps) {
  useLanguage();
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      className={classNames(
        'rounded-lg border p-[min(1rem,4vw)] text-start transition-colors',
        isSelected ? 'border-accent bg-accent/10' : 'border-border hover:border-border-strong',
      )}
      onClick={onSelect}
    >
      <span className="flex flex-wrap items-center gap-3">
        <span className="grid size-10 shrink-0 place-items-center rounded-md bg-accent/16 text-accent-ink">
          <Icon size={20} />
        </span>
        <span className="flex min-w-0 flex-1 basis-28 flex-wrap items-center gap-x-2.5 gap-y-1 font-semibold">
          {title}
          {isRecommended && <Badge tone="accent">{translate('Recommended')}</Badge>}
        </span>
        {isSelected && (
          <span className="grid size-6 place-items-center rounded-full bg-accent text-on-accent">
            <CheckIcon size={15} strokeWidth={2.6} />
          </span>
        )}
      </span>
      <ul className="mt-3.5 grid list-disc gap-2 ps-5 text-muted text-sm marker:text-accent-ink">
        {points.map((point) => (
          <li key={point}>{point}</li>
        ))}
      </ul>
    </button>
  );
}
