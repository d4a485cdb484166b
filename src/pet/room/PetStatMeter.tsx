/*
 * Shows a need as a figure out of 100 and as a bar. The value is not clamped, so it has to come in
 * from 0 to 100.
 */
import type { ZubiNeeds } from '@/pet/care/petRecord';
import { figure } from '@/pet/figure';
import { Bar } from './Bar';

interface PetStatMeterProps {
  label: string;
  value: number;
  tone: keyof ZubiNeeds;
}

export function PetStatMeter({ label, value, tone }: PetStatMeterProps) {
  return (
    <div className="pet-need" data-tone={tone}>
      <span>{label}</span>
      <small>
        {figure(value)}
        <i> / {figure(100)}</i>
      </small>
      <Bar label={label} value={value} max={100} />
    </div>
  );
}
