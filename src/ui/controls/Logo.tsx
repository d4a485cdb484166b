/*
 * Shows the logo picture, with the name beside it unless `withWordmark` is false. The picture's
 * `alt` already carries the name, so the written one is hidden from screen readers. The corners
 * scale with the size: 32 gives a radius of 8.96 pixels.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';

interface LogoProps {
  /** In pixels. */
  size?: number;
  withWordmark?: boolean;
  className?: string;
}

export function Logo({ size = 32, withWordmark = true, className }: LogoProps) {
  useLanguage();
  return (
    <span className={classNames('inline-flex items-center gap-2.5', className)}>
      <img
        src="/logo.webp"
        alt={translate('Osmire')}
        width={size}
        height={size}
        loading="eager"
        decoding="async"
        style={{ borderRadius: size * 0.28 }}
      />
      {withWordmark && (
        <span aria-hidden="true" className="font-semibold text-lg tracking-tight">
          {translate('Osmire')}
        </span>
      )}
    </span>
  );
}
