import './assistant.css';
import { type ReactNode, useEffect, useRef } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { BackIcon } from '@/ui/icons';
import { type AssistantTab, assistantTabs } from './assistantTabs';

interface AssistantSectionNavProps {
  value: AssistantTab;
  onChange: (tab: AssistantTab) => void;
  onBack: () => void;
  /** At the end of the row. */
  actions?: ReactNode;
}

/** The head of Saved Messages, where the assistant lives: one button for each thing that it keeps. */
export function AssistantSectionNav(props: AssistantSectionNavProps) {
  const { value, onChange, onBack, actions } = props;
  const language = useLanguage();
  const row = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab or language moves the pressed button
  useEffect(() => {
    const pressed = row.current?.querySelector('[aria-pressed="true"]');
    pressed?.scrollIntoView({ block: 'nearest', inline: 'center' });
  }, [value, language]);

  return (
    <header className="assistant-nav">
      <IconButton label={translate('Back')} className="lg:hidden" onClick={onBack}>
        <BackIcon />
      </IconButton>
      <nav ref={row} aria-label={translate('Osmire Assistant sections')}>
        {assistantTabs.map(({ id, label, Icon }) => (
          <button
            key={id}
            type="button"
            className="chip"
            aria-pressed={id === value}
            onClick={() => onChange(id)}
          >
            <Icon size={17} />
            <span className="truncate">{translate(label)}</span>
          </button>
        ))}
      </nav>
      {actions}
    </header>
  );
}
