import { formatNumber, translate } from '@/i18n/translate';
import { toast } from '@/ui/overlays/toast';

const isField = (target: EventTarget | null) =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

function tellIfCut({ target, clipboardData, defaultPrevented }: ClipboardEvent): void {
  if (defaultPrevented || !isField(target) || target.maxLength < 0) return;
  const { value, maxLength, selectionStart, selectionEnd } = target;
  const room = maxLength - value.length + Number(selectionEnd) - Number(selectionStart);
  const pasted = clipboardData?.getData('text/plain').replaceAll('\r\n', '\n') ?? '';
  if (pasted.length <= room) return;
  toast.warning(
    'Only the beginning fits here',
    translate('This field holds up to {0} characters.', [formatNumber(maxLength)]),
  );
}

/** Browsers cut what is pasted to the room that a field has, without a word. Gives the way to end it. */
export function tellOfCutPastes(): () => void {
  document.addEventListener('paste', tellIfCut);
  return () => document.removeEventListener('paste', tellIfCut);
}
