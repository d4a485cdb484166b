import type { ReactNode } from 'react';
import { CheckIcon } from '@/ui/icons';

interface CheckRowProps {
  checked: boolean;
  onToggle: () => void;
  children: ReactNode;
}

export function CheckRow({ checked, onToggle, children }: CheckRowProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: the box of a browser cannot hold a picture and a name
    <button
      type="button"
      role="checkbox"
      aria-checked={checked}
      className="list-row"
      onClick={onToggle}
    >
      {children}
      <span className="round-check">{checked && <CheckIcon size={14} strokeWidth={3} />}</span>
    </button>
  );
}
