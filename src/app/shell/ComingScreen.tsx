import { translate, useLanguage } from '@/i18n/translate';
import { EmptyState } from '@/ui/controls/EmptyState';
import type { IconComponent } from '@/ui/icons';

export interface ComingScreenProps {
  Icon: IconComponent;
  title: string;
}

/** Keeps the place of a screen that is still to come, and says so. */
export function ComingScreen({ Icon, title }: ComingScreenProps) {
  useLanguage();
  return (
    <EmptyState
      icon={<Icon />}
      title={translate(title)}
      description={translate('This part of Osmire is still being built.')}
    />
  );
}
