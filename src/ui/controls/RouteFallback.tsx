import { Spinner } from './Spinner';

/** Stands in for a screen while its module loads. */
export function RouteFallback({ label }: { label: string }) {
  return (
    <div className="flex size-full min-h-48 items-center justify-center gap-2.5 text-muted text-sm">
      <Spinner size={18} />
      {label}
    </div>
  );
}
