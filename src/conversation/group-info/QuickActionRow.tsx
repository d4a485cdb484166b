/*
 * Draws one row of an action list as a single button: an icon, a label over a line of detail, and
 * a chevron at the end, with the whole row clickable.
 */
import type { ReactNode } from 'react';
import { ChevronEndIcon } from '@/ui/icons';

interface QuickActionRowProps {
  icon: ReactNode;
  label: string;
  detail: string;
  onClick: () => void;
}

export function QuickActionRow({ icon, label, detail, onClick }: QuickActionRowProps) {
  return (
    <button type="button" className="list-row quick-action" onClick={onClick}>
      {icon}
      <span className="grow">
        <span className="block font-medium">{label}</span>
        <span className="block text-muted text-sm">{detail}</span>
      </span>
      <ChevronEndIcon size={18} className="text-faint" />
    </button>
  );
}
