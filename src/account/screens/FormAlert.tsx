import type { ReactNode } from 'react';
import { AlertIcon } from '@/ui/icons';

/** What went wrong with a form, where the eye is after pressing its button; read out as it appears. */
export function FormAlert({ message, action }: { message: string | null; action?: ReactNode }) {
  if (!message) return null;
  return (
    <div
      role="alert"
      className="appear flex gap-2.5 rounded-md bg-danger/12 px-3.5 py-3 text-danger text-sm"
    >
      <AlertIcon size={18} className="mt-px shrink-0" />
      <div className="min-w-0 wrap-anywhere">
        {message}
        {action}
      </div>
    </div>
  );
}
