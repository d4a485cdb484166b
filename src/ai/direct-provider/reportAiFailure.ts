/*
 * Shows a failure as a toast, using the fallback when there is no message; only `AiError` brings a
 * hint.
 */
import { toast } from '@/ui/overlays/toast';
import { AiError } from './aiError';

export function reportAiFailure(error: unknown, fallback: string): void {
  const message = error instanceof Error ? error.message : '';
  toast.error(message || fallback, error instanceof AiError ? error.hint : undefined);
}
