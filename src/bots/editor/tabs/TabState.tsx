import './tabs.css';
import type { ReactNode } from 'react';
import { translate } from '@/i18n/translate';
import { Spinner } from '@/ui/controls/Spinner';

interface TabStateProps {
  hint?: string;
  error: string | null;
  isLoading: boolean;
  /** What to say when there is nothing. */
  empty: string | false;
  children: ReactNode;
}

/** A list from the server, or why there is none. */
export function TabState({ hint, error, isLoading, empty, children }: TabStateProps) {
  return (
    <div className="studio-page">
      {hint && <p className="text-muted">{hint}</p>}
      {error && (
        <p role="alert" className="text-danger">
          {error}
        </p>
      )}
      {isLoading && !error && <Spinner size={24} aria-label={translate('Loading…')} />}
      {empty && <p className="studio-empty">{empty}</p>}
      {children}
    </div>
  );
}
