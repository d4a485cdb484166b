/*
 * Draws progress as an SVG ring: a faint full circle with an arc over it. A known `value` sets the
 * arc and `aria-valuenow`; without one, the arc has a fixed length and a class marks the ring as
 * busy.
 */
import type { ComponentProps } from 'react';
import { classNames } from '@/ui/classNames';

interface ProgressRingProps extends Omit<ComponentProps<'svg'>, 'stroke'> {
  /** A fraction from 0 to 1; without one the ring only shows that something goes on. */
  value?: number;
  size?: number;
  stroke?: number;
}

export function ProgressRing({
  value,
  size = 44,
  stroke = 3,
  className,
  ...rest
}: ProgressRingProps) {
  // Half the stroke lies outside the radius: 44 and 3 give 20.5, whose outer edge at 22 just
  // touches the box.
  const radius = (size - stroke) / 2;
  const isKnown = value !== undefined;
  // Values out of range are clamped, so 1.2 draws a full ring.
  const part = isKnown ? Math.min(1, Math.max(0, value)) : 0.3;
  const ring = { cx: size / 2, cy: size / 2, r: radius, strokeWidth: stroke, fill: 'none' };
  return (
    <svg
      role="progressbar"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={isKnown ? Math.round(part * 100) : undefined}
      width={size}
      height={size}
      viewBox={`0 0 ${size} ${size}`}
      className={classNames('progress-ring', !isKnown && 'progress-ring-busy', className)}
      {...rest}
    >
      <circle {...ring} stroke="currentColor" strokeOpacity={0.2} />
      {/* With a path length of 1 the dash is the fraction itself. */}
      <circle
        {...ring}
        className="progress-ring-arc"
        pathLength={1}
        stroke="currentColor"
        strokeLinecap={part > 0 ? 'round' : 'butt'}
        strokeDasharray={`${part} 1`}
      />
    </svg>
  );
}
