/*
 * Shows a verified mark for the platform roles owner and admin, named in the chosen language both
 * for screen readers and as a tooltip.
 */
import type { PlatformRole } from '@/contract/users';
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { VerifiedIcon } from '@/ui/icons';

interface PlatformRoleBadgeProps {
  role: PlatformRole | null | undefined;
  size?: 'sm' | 'md';
  className?: string;
}

export function PlatformRoleBadge({ role, size = 'md', className }: PlatformRoleBadgeProps) {
  useLanguage();
  // A missing role ends here as well; below, whatever is not 'owner' must be 'admin'.
  if (role !== 'owner' && role !== 'admin') return null;
  const label =
    role === 'owner' ? translate('Verified Osmire owner') : translate('Verified Osmire admin');
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className={classNames('role-badge', className)}
    >
      <VerifiedIcon size={size === 'sm' ? 14 : 17} strokeWidth={2.8} />
    </span>
  );
}
