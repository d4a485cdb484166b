import { type MarkdownMarker, toggleMarkdownStyle } from '@/tools/markdown/markdownStyles';
import { toast } from '@/ui/overlays/toast';
import type { MessageField } from './useMessageField';

/** Gives the selected words a style, or takes it from them. */
export function styleSelection(field: MessageField, marker: MarkdownMarker): void {
  const { text, selection } = field.now();
  const styled = toggleMarkdownStyle(text, selection, marker);
  if (field.write(styled.text, styled.selection)) return;
  toast.error('Message is too long to add formatting');
}
