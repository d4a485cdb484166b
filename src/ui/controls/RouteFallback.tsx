import { Spinner } from './Spinner';

/** Stands in for a screen while its module loads. One that is there at once shows no word of it. */
export function RouteFallback({ label }: { label: string }) {
  return (
    <div className="flex size-full min-h-48 items-center justify-center gap-2.5 text-muted text-sm [animation:fade-in_var(--calm)_var(--ease)_0.3s_backwards]">
      <Spinner size={18} />
      {label}
    </div>
  );
}
