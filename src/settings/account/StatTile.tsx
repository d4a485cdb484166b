/*
 * Draws one figure with its icon and label as a dt and dd pair, for use inside a dl. The label
 * comes first in the markup, as a dl needs, while order-2 shows it below the value.
 */
import type { ReactNode } from 'react';

interface StatTileProps {
  icon: ReactNode;
  label: string;
  value: ReactNode;
}

export function StatTile({ icon, label, value }: StatTileProps) {
  return (
    <div className="grid flex-[1_1_5.5rem] justify-items-center gap-0.5 rounded-lg bg-foreground/5 px-2 py-3 text-center">
      <dt className="order-2 text-muted text-sm">{label}</dt>
      <dd className="grid justify-items-center gap-1 font-bold text-2xl tabular-nums leading-tight">
        <span aria-hidden="true" className="text-muted">
          {icon}
        </span>
        {value}
      </dd>
    </div>
  );
}
