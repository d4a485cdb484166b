import './settings.css';
import type { ReactNode } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { classNames } from '@/ui/classNames';

interface SettingsSectionProps {
  /** Translated, as the description. */
  title?: string;
  description?: ReactNode;
  children: ReactNode;
  className?: string;
}

/** A card of settings that belong together. Simple Mode does without the explanation. */
export function SettingsSection({ title, description, children, className }: SettingsSectionProps) {
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const shownDescription = isSimple ? null : description;
  return (
    <section className={classNames('set-card', className)}>
      {(title || shownDescription) && (
        <header>
          {title && <h2>{title}</h2>}
          {shownDescription && <p>{shownDescription}</p>}
        </header>
      )}
      {children}
    </section>
  );
}
