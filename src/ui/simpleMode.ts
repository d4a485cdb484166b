import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { toast } from './overlays/toast';

/** Beside each "Simple mode" that means texts which the server can read. */
export const notThePlainScreens = text(
  'This is not the Simple Mode of the screens, which changes nothing about encryption.',
);

/** Says what it is: groups have a "Simple mode" that is about encryption. */
export function switchSimpleMode(): void {
  const { enabled, toggle } = useEasyModeStore.getState();
  toggle();
  if (enabled) return;
  toast.info(
    text('Simple Mode is on'),
    text('Larger buttons and fewer explanations. Your messages stay encrypted as before.'),
  );
}
