import { type ReactNode, useEffect, useRef } from 'react';
import { AlertIcon } from '@/ui/icons';

/** Something to do about it, inside the message. */
export function AlertAction({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <button
      type="button"
      className="-mb-2 block pt-1 pb-2 font-semibold underline underline-offset-2 pointer-coarse:-mb-3 pointer-coarse:py-3"
      onClick={onPress}
    >
      {label}
    </button>
  );
}

/** What went wrong with a form, where the eye is after pressing its button; read out as it appears. */
export function FormAlert({ message, action }: { message: string | null; action?: ReactNode }) {
  const alert = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (message) alert.current?.scrollIntoView({ block: 'nearest' });
  }, [message]);
  if (!message) return null;
  return (
    <div
      ref={alert}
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
