import './settings.css';
import type { ReactNode } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';

interface SettingsRowProps {
  /** Translated, as the description. */
  label: ReactNode;
  description?: ReactNode;
  /** The control: buttons, a choice. A `Switch` is a row by itself. */
  children: ReactNode;
}

/** A setting: what it is, and at the end of the line what changes it. */
export function SettingsRow({ label, description, children }: SettingsRowProps) {
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  return (
    <div className="set-row">
      <div>
        <span className="font-medium">{label}</span>
        {description && !isSimple && <span className="set-detail">{description}</span>}
      </div>
      {children}
    </div>
  );
}
