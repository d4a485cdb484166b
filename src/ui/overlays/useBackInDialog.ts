import { useBackHandler } from '@/page/useBackHandler';

/** Above that of dialogs. */
const BACK_PRIORITY = 210;

/** For what back and Escape close before the dialog around it. */
export function useBackInDialog(active: boolean, handler: () => void): void {
  useBackHandler(active, handler, BACK_PRIORITY);
}
